/*
 * Draws the loop controls: buttons for loops of a fixed number of beats, a button that marks start
 * and end by hand, the chips of the loops there are, and a legend. The shared markers make the
 * loops and also supply the list that is drawn. The start of a half-made loop is kept in the
 * manual button alone, so it is lost when that button unmounts.
 */
import Box from '@mui/material/Box';
import { useEffect, useState } from 'react';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { BEAT_LOOP_LENGTHS, beatLengthMs } from '../geometry/beats';
import { useMarkerFeedbackStore } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';
import { getPlayheadMs } from '../media-player-store';
import { LoopChip } from './loop-chip';

/** Makes loops from the playhead on, and shows those that are there. */
export function LoopRow() {
  const text = useText();
  const { loops, bpm, isSyncing, addBeatLoop } = usePlayerMarkers();
  const setLegendOpen = useMarkerFeedbackStore((state) => state.setLegendOpen);
  // Without a usable tempo a beat has no length, so the quick buttons are disabled and their title
  // says why. The manual button does not depend on it.
  const canCount = beatLengthMs(bpm) !== undefined;

  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
      <span className="heading">{text('loop.heading')}</span>
      <Box className="quick-loops">
        {BEAT_LOOP_LENGTHS.map((beats) => (
          <button
            key={beats}
            type="button"
            disabled={!canCount || isSyncing}
            title={canCount ? text('loop.quick', { beats }) : text('loop.needs-tempo')}
            onClick={() => void addBeatLoop(beats)}
          >
            {beats}
          </button>
        ))}
      </Box>
      <ManualLoopButton />
      <Box className="loops">
        {loops.map((loop) => (
          <LoopChip key={loop.id} loop={loop} />
        ))}
      </Box>
      <button
        type="button"
        className="legend-button"
        title={text('legend.hint')}
        aria-label={text('legend.label')}
        onPointerDown={() => {
          // The legend is open while the button is held. Leaving closes it too, since a mouse
          // released elsewhere sends no pointerup here.
          setLegendOpen(true);
          analytics.logPlayerShortcutLegendOpen();
        }}
        onPointerUp={() => setLegendOpen(false)}
        onPointerLeave={() => setLegendOpen(false)}
      >
        ?
      </button>
    </Box>
  );
}

/** The first press remembers the playhead, the second one makes a loop of what lies between. */
function ManualLoopButton() {
  const text = useText();
  const { isSyncing, addManualLoop } = usePlayerMarkers();
  const [inMs, setInMs] = useState<number>();
  // Compared with undefined, because a start at 0 is a valid mark.
  const isPending = inMs !== undefined;

  useEffect(() => {
    if (!isPending) return;
    const cancel = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') setInMs(undefined);
    };
    // Listens on the window, so Escape works wherever the focus is. The cleanup takes the listener
    // away once nothing is pending or the button unmounts.
    window.addEventListener('keydown', cancel);
    return () => window.removeEventListener('keydown', cancel);
  }, [isPending]);

  return (
    <button
      type="button"
      className={isPending ? 'manual pending' : 'manual'}
      disabled={isSyncing}
      title={text(isPending ? 'loop.out-hint' : 'loop.in-hint')}
      onClick={() => {
        // Setting the state does not alter the values of this render. On the second press the next
        // line therefore still sees the old start, such as 12000, although it has just been
        // cleared.
        setInMs(isPending ? undefined : getPlayheadMs());
        // Hands over the start alone; the end is left to addManualLoop.
        if (isPending) void addManualLoop(inMs);
      }}
    >
      {text(isPending ? 'loop.set-out' : 'loop.set-in')}
    </button>
  );
}
