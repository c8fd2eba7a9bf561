/*
 * Draws one loop as a chip. A click toggles the loop and sends an event to the feedback store, a
 * right-click opens the menu, and an edit button is there unless the loop is locked. Whether the
 * loop is active comes in with the loop itself, and decides the colour, the texts and the lit dot.
 */
import EditRounded from '@mui/icons-material/EditRounded';
import { useRef } from 'react';
import type { LoopView } from '../../../common/dj';
import { formatPlayTime } from '../../kit/values/format-play-time';
import { useText } from '../../locales/use-text';
import { countBeats } from '../geometry/beats';
import { MarkerButton } from '../markers/marker-button';
import { LOOP_ACTIVE_COLOR, LOOP_IDLE_COLOR } from '../markers/marker-colors';
import { useMarkerFeedbackStore } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';

export function LoopChip({ loop }: { loop: LoopView }) {
  const text = useText();
  const { bpm, toggleLoop, editLoop, openMenu } = usePlayerMarkers();
  const emit = useMarkerFeedbackStore((state) => state.emit);
  // Wraps both the chip and its edit button, and is what the editor is anchored to.
  const chip = useRef<HTMLDivElement>(null);
  const { id, index, isActive, startMs, endMs } = loop;
  const number = index + 1;
  // Can be undefined, and the chip then leaves out the beats.
  const beats = countBeats(loop, bpm);
  // Goes to the style as --marker-color, so border, tint and number field change together when the
  // loop is toggled.
  const color = isActive ? LOOP_ACTIVE_COLOR : LOOP_IDLE_COLOR;
  // The loop counts in milliseconds, and the formatter is given seconds: 90500 goes in as 90.5.
  const bounds = { start: formatPlayTime(startMs / 1000), end: formatPlayTime(endMs / 1000) };

  return (
    <div ref={chip} className="slot" style={{ '--marker-color': color } as React.CSSProperties}>
      <MarkerButton
        className="chip loop"
        aria-label={text(isActive ? 'loop.chip-active' : 'loop.chip-idle', { number })}
        title={text(isActive ? 'loop.chip-active-hint' : 'loop.chip-idle-hint', bounds)}
        onClick={() => {
          toggleLoop(loop);
          // Sent on each click, whether the loop was active before or not.
          emit({ kind: 'jump', markerType: 'loop', id, index });
        }}
        onContextMenu={(event) => openMenu({ type: 'loop', loop }, event)}
      >
        <kbd>{number}</kbd>
        {beats !== undefined && <span>{text('loop.chip-beats', { beats })}</span>}
        <i className={isActive ? 'dot lit' : 'dot'} />
      </MarkerButton>
      {!loop.isLocked && (
        <button
          type="button"
          className="edit"
          aria-label={text('loop.edit-numbered', { number })}
          onClick={() => chip.current && editLoop(loop, chip.current)}
        >
          <EditRounded />
        </button>
      )}
    </div>
  );
}
