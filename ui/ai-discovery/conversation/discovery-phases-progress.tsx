/*
 * Plays a list of phases in time, with pulsing dots, a line of text and a bar. A counter of passed
 * phases drives it: each timer raises it by one, which moves the bar and starts the next timer,
 * until no phase is left and onComplete is called. The pace comes from the phases' own times and
 * not from live news of the service.
 */
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import { keyframes, styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { type Ref, useEffect, useEffectEvent, useState } from 'react';
import { useText } from '../../locales/use-text';
import type { DiscoveryPhase } from '../discovery-records';

/** A shorter one could not be read. */
const MIN_PHASE_MS = 600;

const pulse = keyframes({ '0%, 60%, 100%': { opacity: 0.25 }, '30%': { opacity: 1 } });
const Dot = styled('span')(({ theme }) => ({
  width: 8,
  height: 8,
  borderRadius: '50%',
  backgroundColor: theme.palette.primary.main,
  animation: `${pulse} 1.4s ease-in-out infinite`,
}));

interface DiscoveryPhasesProgressProps {
  /**
   * Keep the same array between renders: a new one starts the current phase's time again, though
   * the count of passed phases stays.
   */
  phases: readonly DiscoveryPhase[];
  /** Is called once the last phase was shown. */
  onComplete?: () => void;
  /** Takes the place of the phases' own words. */
  statusMessage?: string | null;
  ref?: Ref<HTMLDivElement>;
}

/** Tells what the service is doing, one phase after the other. */
export function DiscoveryPhasesProgress({ phases, onComplete, statusMessage, ref }: DiscoveryPhasesProgressProps) {
  const text = useText();
  const [passed, setPassed] = useState(0);
  const complete = useEffectEvent(() => onComplete?.());
  useEffect(() => {
    const phase = phases[passed];
    // An empty list completes at once.
    if (!phase) return complete();
    // A phase of 900 ms keeps its time, one of 200 ms gets 600.
    const timer = setTimeout(() => setPassed(passed + 1), Math.max(phase.ms, MIN_PHASE_MS));
    return () => clearTimeout(timer);
  }, [phases, passed]);

  // After the last phase its label stays, as there is none at that place any more.
  const label = (phases[passed] ?? phases.at(-1))?.label;
  return (
    <Stack ref={ref} role="status" sx={{ flexShrink: 0, gap: 1, padding: 2 }}>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 1.5 }}>
        <Stack direction="row" sx={{ flexShrink: 0, gap: 0.5 }}>
          {[0, 0.2, 0.4].map((delay) => (
            <Dot key={delay} style={{ animationDelay: `${delay}s` }} />
          ))}
        </Stack>
        <Typography sx={{ minWidth: 0, overflowWrap: 'anywhere' }}>
          {statusMessage || label || text('ai.discovering')}
        </Typography>
      </Stack>
      <LinearProgress
        variant="determinate"
        value={(100 * passed) / Math.max(1, phases.length)}
        aria-label={text('ai.progress')}
        sx={{ height: 3 }}
      />
    </Stack>
  );
}
