import { useRef } from 'react';

/** What a dialog that fades away goes on to show: the last thing that there was. */
export function useLastShown<Shown>(shown: Shown | undefined): Shown | undefined {
  const last = useRef(shown);
  if (shown !== undefined) last.current = shown;
  return last.current;
}
