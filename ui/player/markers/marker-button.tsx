import type { ButtonHTMLAttributes, Ref } from 'react';

interface MarkerButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  ref?: Ref<HTMLButtonElement>;
}

/**
 * Stands for a cue point or a loop. Enter presses it, once however long it is held. Space still plays and pauses, so that
 * a DJ can click a cue point and start the music.
 */
export function MarkerButton({ onKeyDown, ...button }: MarkerButtonProps) {
  return (
    <button
      type="button"
      data-marker-interactive
      {...button}
      onKeyDown={(event) => {
        if (event.key === 'Enter' && event.repeat) event.preventDefault();
        onKeyDown?.(event);
      }}
    />
  );
}
