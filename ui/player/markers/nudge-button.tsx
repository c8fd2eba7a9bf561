/*
 * A button that steps once when pressed and keeps stepping while held, then reports the end once.
 * A click by key makes one step and ends at once.
 */
import IconButton from '@mui/material/IconButton';
import { type ReactNode, useEffect, useRef } from 'react';

const REPEAT_DELAY_MS = 350;
const REPEAT_INTERVAL_MS = 55;

interface NudgeButtonProps {
  label: string;
  disabled: boolean;
  /** Called at once, and again and again while the button stays pressed. */
  onStep: () => void;
  onEnd: () => void;
  children: ReactNode;
}

export function NudgeButton({ label, disabled, onStep, onEnd, children }: NudgeButtonProps) {
  // Undefined means that no press is under way, so a pointer that merely passes over the button
  // ends nothing.
  const timer = useRef<number>(undefined);
  const step = useRef(onStep);
  // The chain of timers outlives the render it began in; the ref lets it call the newest callback.
  useEffect(() => {
    step.current = onStep;
  });
  useEffect(() => () => window.clearTimeout(timer.current), []);

  const repeat = (delay: number) => {
    timer.current = window.setTimeout(() => {
      step.current();
      repeat(REPEAT_INTERVAL_MS);
    }, delay);
  };
  const stop = () => {
    if (timer.current === undefined) return;
    window.clearTimeout(timer.current);
    timer.current = undefined;
    onEnd();
  };
  return (
    <IconButton
      size="small"
      aria-label={label}
      disabled={disabled}
      onPointerDown={({ button }) => {
        if (button !== 0) return;
        onStep();
        // Held for 420 ms, it steps at about 0, 350 and 405 ms.
        repeat(REPEAT_DELAY_MS);
      }}
      onPointerUp={stop}
      onPointerLeave={stop}
      onClick={({ detail }) => {
        // By key: there was no press.
        if (detail > 0) return;
        onStep();
        onEnd();
      }}
    >
      {children}
    </IconButton>
  );
}
