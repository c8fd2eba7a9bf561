/*
 * Draws one place for a cue point. An empty place sets a cue at the playhead and then opens the
 * editor on it; a filled one jumps to its cue, and has an edit button and a context menu. The
 * actions come from the shared player markers, while the cue itself is handed in by the parent.
 */
import EditRounded from '@mui/icons-material/EditRounded';
import { useRef } from 'react';
import type { CuePointView } from '../../../common/dj';
import { COMMAND_KEY } from '../../kit/command-key';
import { useText } from '../../locales/use-text';
import { formatCueTime } from '../geometry/format-cue-time';
import { MarkerButton } from '../markers/marker-button';
import { DEFAULT_CUE_COLOR, prefersWhiteText } from '../markers/marker-colors';
import { useMarkerPulse } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';
import { CUE_BANK_SIZE } from '../markers/use-dj-cue-points';

const BUMP = { scale: ['1', '1.06', '1'] };
const BUMP_TIMING = { duration: 320, easing: 'cubic-bezier(0.3, 1.4, 0.5, 1)' };

interface CueSlotProps {
  index: number;
  /** Undefined in an empty slot. */
  cue: CuePointView | undefined;
}

export function CueSlot({ index, cue }: CueSlotProps) {
  const text = useText();
  const { jumpToCue, setCueAtPlayhead, editCue, openMenu } = usePlayerMarkers();
  // Both branches put this on a div at the root, so React keeps the same element when an empty
  // slot fills up, and the editor can be anchored to it.
  const slot = useRef<HTMLDivElement>(null);
  // Has to run for an empty slot as well, being a hook before an early return, and is then given
  // undefined.
  const chip = useMarkerPulse<HTMLButtonElement>(cue && { markerType: 'cue', id: cue.id }, BUMP, BUMP_TIMING);
  const number = index + 1;
  // The digit starts again in each bank: with eight to a bank, index 9 is cue number 10 but key 2.
  const key = (index % CUE_BANK_SIZE) + 1;
  // Does nothing without an element, as when the slot was unmounted while a cue was being set.
  const edit = (edited: CuePointView, isUnasked?: boolean) => slot.current && editCue(edited, slot.current, isUnasked);

  if (!cue) {
    const setCue = async () => {
      const made = await setCueAtPlayhead(index, 'click');
      // No cue made means nothing to edit. The true marks an editor that opens without being asked
      // for.
      if (made) edit(made, true);
    };
    return (
      <div ref={slot} className="slot">
        <MarkerButton
          className="chip empty"
          aria-label={text('cue.set', { number })}
          title={text('cue.set-hint', { number, key })}
          onClick={() => void setCue()}
        >
          <kbd>{key}</kbd>
        </MarkerButton>
      </div>
    );
  }

  const color = cue.color ?? DEFAULT_CUE_COLOR;
  // An empty name counts as none: the hint then uses the numbered label, and the chip shows a dash
  // without the name class, which the style treats differently in a narrow slot.
  const label = cue.name || text('cue.label', { number });
  const time = formatCueTime(cue.positionMs);
  return (
    <div ref={slot} className="slot" style={{ '--marker-color': color } as React.CSSProperties}>
      <MarkerButton
        ref={chip}
        className="chip"
        title={text('cue.jump-hint', { label, key, command: COMMAND_KEY })}
        onClick={() => jumpToCue(cue)}
        onContextMenu={(event) => openMenu({ type: 'cue', cue }, event)}
      >
        <kbd style={{ color: prefersWhiteText(color) ? '#fff' : '#000' }}>{key}</kbd>
        <span className="time">{time}</span>
        <span className={cue.name ? 'name' : undefined}>{cue.name || '—'}</span>
      </MarkerButton>
      <button
        type="button"
        className="edit"
        aria-label={text('cue.edit-numbered', { number })}
        onClick={() => edit(cue)}
      >
        <EditRounded />
      </button>
    </div>
  );
}
