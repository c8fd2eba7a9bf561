/*
 * Draws a button that names the chosen tempo range and opens a popover with a slider for changing
 * it. A drag first lands in `moved`, so the slider follows the hand while the filter outside stays
 * as it is. `applyMoved` then passes it on through `onChange`, either after a pause or when the
 * popover closes. The caller owns the range itself.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Popover from '@mui/material/Popover';
import Slider from '@mui/material/Slider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useAfterPause } from '../../kit/use-after-pause';
import { useText } from '../../locales/use-text';
import type { CuratedPlaylistFilters } from './curated-filters';

type BpmRange = CuratedPlaylistFilters['bpmRange'];

const WIDEST = { min: 60, max: 200 };
/**
 * Each mark is labeled with its own number.
 */
const MARKS = [60, 100, 140, 180, 200].map((value) => ({ value, label: value }));
const PAUSE_MS = 700;

interface BpmFilterProps {
  range: BpmRange;
  onChange: (range: BpmRange) => void;
}

export function BpmFilter({ range, onChange }: BpmFilterProps) {
  const text = useText();
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  /** Where the slider stands, until that is the filter. */
  const [moved, setMoved] = useState<BpmRange>();
  // The unsent drag goes before the filter, and the filter before the full width. Without either,
  // the title and the slider show 60 and 200.
  const { min, max } = moved ?? range ?? WIDEST;

  // Closing a popover where nothing was dragged calls no `onChange`, so an unset filter does not
  // turn into 60 to 200. Emptying `moved` lets the slider follow `range` again and keeps the same
  // drag from being sent twice.
  const applyMoved = () => {
    if (moved) onChange(moved);
    setMoved(undefined);
  };
  useAfterPause([moved], PAUSE_MS, applyMoved);

  /** Nothing may wait any longer: it would come back after "Reset Filters". */
  const close = () => {
    applyMoved();
    setAnchor(null);
  };

  // This does not go through `close`, which would first send the unsent drag as a filter.
  // `undefined` means no tempo filter, whereas dragging both thumbs to the ends sends { min: 60,
  // max: 200 }.
  const clear = () => {
    setMoved(undefined);
    setAnchor(null);
    onChange(undefined);
  };

  return (
    <>
      <Button
        variant={range ? 'contained' : 'outlined'}
        aria-haspopup="dialog"
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
        sx={{ flexShrink: 0 }}
      >
        {range ? text('curated.bpm.chosen', range) : text('curated.bpm')}
      </Button>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={close}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
        slotProps={{
          paper: {
            role: 'dialog',
            'aria-label': text('curated.bpm'),
            sx: { width: 340, padding: 2, paddingInline: 3 },
          },
        }}
      >
        <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', height: 32 }}>
          <Typography variant="subtitle2" component="p">
            {text('curated.bpm.title', { min, max })}
          </Typography>
          {range && (
            <IconButton size="small" aria-label={text('curated.bpm.clear')} onClick={clear}>
              <CloseRounded fontSize="inherit" />
            </IconButton>
          )}
        </Stack>
        <Slider
          {...WIDEST}
          marks={MARKS}
          value={[min, max]}
          onChange={(_event, value) => {
            // MUI types the value as a number or a list of them. With two numbers in `value` it is
            // a list, which makes the cast hold.
            const [low = WIDEST.min, high = WIDEST.max] = value as number[];
            setMoved({ min: low, max: high });
          }}
          getAriaLabel={() => text('curated.bpm.name')}
          getAriaValueText={(value) => text('curated.bpm.value', { value })}
        />
      </Popover>
    </>
  );
}
