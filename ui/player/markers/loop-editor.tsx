/*
 * Edits one loop in a popover: its name, its two edges, its length and whether it is active. The
 * name and the bounds are drafts, copied from the loop when the editor mounts. Each nudge changes
 * the draft and previews it, and the end of the press commits it; halving and doubling commit
 * directly. The name leaves the editor only through save, which closing, Enter and the done button
 * all call.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useRef, useState } from 'react';
import type { LoopView } from '../../../common/dj';
import { useText } from '../../locales/use-text';
import { countBeats, type LoopBounds } from '../geometry/beats';
import { formatCueTime } from '../geometry/format-cue-time';
import { nudgeEdge, scaleLoop } from '../geometry/loop-bounds';
import { EditorActions, EditorTitle, saveOnEnter } from './editor-parts';
import { type MarkerAnchor, MarkerPopover } from './marker-popover';
import { NudgeButton } from './nudge-button';

type Edge = keyof LoopBounds;

interface LoopEditorProps {
  loop: LoopView;
  anchor: MarkerAnchor;
  bpm: number | undefined;
  /** 0 while it is not known. */
  durationMs: number;
  /**
   * Called for each nudge step with the edge that was nudged, even if a limit kept it in place.
   * Scaling does not call it.
   */
  onPreviewBounds: (bounds: LoopBounds, edge: Edge) => void;
  /**
   * Called once a press has ended or the loop was scaled, and only with bounds that differ from
   * the last ones committed.
   */
  onCommitBounds: (bounds: LoopBounds) => void;
  onToggleActive: () => void;
  onDelete: () => void;
  /** However the editor is left, the name is kept. */
  onSave: (name: string) => void;
}

export function LoopEditor(props: LoopEditorProps) {
  const { loop, anchor, bpm, durationMs, onPreviewBounds, onCommitBounds, onToggleActive, onDelete, onSave } = props;
  const text = useText();
  // Read from the loop at mount only: a name that changes elsewhere does not overwrite what is
  // being typed.
  const [name, setName] = useState(loop.name ?? '');
  const [bounds, setBounds] = useState<LoopBounds>({ startMs: loop.startMs, endMs: loop.endMs });
  // A step by key is kept at once, before it is drawn.
  const latest = useRef(bounds);
  // Starts with the bounds at mount, so a press that ends where it began commits nothing.
  const committed = useRef(bounds);
  // A lock stops naming, nudging, scaling and deleting. The switch for the active state stays
  // usable.
  const { isLocked } = loop;
  // A name made of spaces alone arrives as an empty string.
  const save = () => onSave(name.trim());

  // The state would be stale until the next render, so every calculation goes on from the ref.
  // Otherwise a commit in the same event as its step would miss that step.
  const show = (next: LoopBounds) => {
    latest.current = next;
    setBounds(next);
  };
  const commit = () => {
    const next = latest.current;
    // Compares values, not objects, because each step makes a new object even at a limit: a start
    // at 0 nudged earlier stays 0.
    if (next.startMs === committed.current.startMs && next.endMs === committed.current.endMs) return;
    committed.current = next;
    onCommitBounds(next);
  };
  const nudge = (edge: Edge, direction: -1 | 1) => {
    // With a loop from 1000 to 1100 ms, nudging the start later leaves it at 1000, as the shortest
    // loop is 100 ms.
    const next = nudgeEdge(latest.current, edge, direction, durationMs);
    show(next);
    onPreviewBounds(next, edge);
  };
  // There is no release to wait for, so it commits itself. Halving and then doubling may not lead
  // back: 1000 to 1150 ms is halved to 1100, the shortest loop, and doubled to 1200.
  const scale = (factor: 0.5 | 2) => {
    show(scaleLoop(latest.current, factor, durationMs));
    commit();
  };

  // Gives two cells without a wrapper, because the grid around it has two columns and places them
  // itself.
  const edgeRow = (edge: Edge, label: 'loop.in' | 'loop.out') => {
    const button = (direction: -1 | 1) => (
      <NudgeButton
        label={text(direction < 0 ? 'loop.nudge-earlier' : 'loop.nudge-later', { edge: text(label).toLowerCase() })}
        disabled={isLocked}
        onStep={() => nudge(edge, direction)}
        onEnd={commit}
      >
        {direction < 0 ? <ChevronLeftRounded fontSize="small" /> : <ChevronRightRounded fontSize="small" />}
      </NudgeButton>
    );
    return (
      <>
        <span>{text(label)}</span>
        <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'flex-end', gap: 0.5 }}>
          {button(-1)}
          <Typography component="output" variant="body2" sx={{ minWidth: 64, textAlign: 'center' }}>
            {formatCueTime(bounds[edge])}
          </Typography>
          {button(1)}
        </Box>
      </>
    );
  };
  // Counted from the draft, so it follows every step. If it is undefined, the length is shown in
  // seconds alone.
  const beats = countBeats(bounds, bpm);
  const seconds = ((bounds.endMs - bounds.startMs) / 1000).toFixed(2);

  return (
    <MarkerPopover label={text('loop.edit-title')} anchor={anchor} onClose={save}>
      <EditorTitle closeLabel={text('done')} onClose={save}>
        {text('loop.edit-title')}
      </EditorTitle>
      {isLocked && (
        <Typography variant="caption" component="p" sx={{ color: 'text.secondary' }}>
          {text('loop.locked-hint')}
        </Typography>
      )}
      <TextField
        fullWidth
        size="small"
        label={text('marker.name')}
        placeholder={text('loop.name-example')}
        value={name}
        disabled={isLocked}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={saveOnEnter(save)}
        sx={{ marginBlock: 1.5 }}
      />
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: 'auto 1fr',
          alignItems: 'center',
          rowGap: 0.5,
          fontVariantNumeric: 'tabular-nums',
        }}
      >
        {edgeRow('startMs', 'loop.in')}
        {edgeRow('endMs', 'loop.out')}
        <span>{text('loop.length')}</span>
        <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'flex-end', gap: 0.5 }}>
          <Typography variant="body2" noWrap sx={{ marginRight: 0.5 }}>
            {beats === undefined ? text('loop.seconds', { seconds }) : text('loop.beats', { beats, seconds })}
          </Typography>
          {([0.5, 2] as const).map((factor) => (
            <Button
              key={factor}
              size="small"
              variant="outlined"
              color="secondary"
              disabled={isLocked}
              onClick={() => scale(factor)}
              sx={{ minWidth: 0, paddingInline: 0.75 }}
            >
              {factor === 2 ? '2×' : '½×'}
            </Button>
          ))}
        </Box>
        <span>{text('loop.active')}</span>
        <Switch
          checked={loop.isActive}
          onChange={onToggleActive}
          slotProps={{ input: { 'aria-label': text('loop.active-label') } }}
          sx={{ justifySelf: 'end' }}
        />
      </Box>
      <EditorActions onDelete={onDelete} isLocked={isLocked}>
        <Button size="small" variant="contained" onClick={save}>
          {text('done')}
        </Button>
      </EditorActions>
    </MarkerPopover>
  );
}
