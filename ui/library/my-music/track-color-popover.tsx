/*
 * Offers a fixed set of colours for one track, plus a button that removes its colour. The parent
 * owns the state: a choice opens the popover, and each pick is reported through onChoose and
 * followed by onClose.
 */
import Box from '@mui/material/Box';
import Popover from '@mui/material/Popover';
import type { SerializedTrack } from '../../../common/library';
import { useText } from '../../locales/use-text';

/**
 * Three rows of eight, to fit the eight grid columns below. Entries must be in lower case to match
 * the current colour, and unique because they serve as React keys.
 */
const TRACK_COLOR_PALETTE = [
  ['#ff0000', '#ff4400', '#ff8800', '#ffcc00', '#ffff00', '#88ff00', '#00ff00', '#00ff88'],
  ['#00ffff', '#0088ff', '#0000ff', '#4400ff', '#8800ff', '#ff00ff', '#ff0088', '#ff0044'],
  ['#ff9999', '#ffff99', '#99ff99', '#99ffff', '#9999ff', '#ff99ff', '#ffbb99', '#bbff99'],
].flat();

export interface ColorChoice {
  /**
   * The track as it was before the pick; setTrackColor puts this one back when storing fails.
   */
  track: SerializedTrack;
  anchorEl: HTMLElement;
}

interface TrackColorPopoverProps {
  choice: ColorChoice | undefined;
  onClose: () => void;
  /** Without a colour, the track loses the one it has. */
  onChoose: (track: SerializedTrack, color: string | undefined) => void;
}

export function TrackColorPopover({ choice, onClose, onChoose }: TrackColorPopoverProps) {
  const text = useText();
  // A stored '#FF0000' becomes '#ff0000' and marks the first button. A colour outside the palette
  // marks none.
  const current = choice?.track.tags?.color?.toLowerCase();
  const choose = (color: string | undefined) => {
    // The buttons can still be there while the popover fades out, when the choice is already gone.
    if (choice) onChoose(choice.track, color);
    // Closes at once, without waiting for the colour to be stored.
    onClose();
  };

  return (
    <Popover
      open={choice !== undefined}
      anchorEl={choice?.anchorEl}
      onClose={onClose}
      anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
      slotProps={{ paper: { 'aria-label': text('track-color') } }}
    >
      <Box
        sx={({ palette }) => ({
          display: 'grid',
          gridTemplateColumns: 'repeat(8, 24px)',
          gap: 0.5,
          padding: 1,
          '& button': {
            width: 24,
            height: 24,
            padding: 0,
            border: `1px solid ${palette.divider}`,
            borderRadius: '4px',
            cursor: 'pointer',
            '&[aria-pressed=true]': { border: '2px solid #fff', boxShadow: `0 0 0 1px ${palette.text.primary}` },
            '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 1 },
          },
        })}
      >
        {TRACK_COLOR_PALETTE.map((color) => (
          <button
            key={color}
            type="button"
            aria-label={color}
            aria-pressed={color === current}
            style={{ backgroundColor: color }}
            onClick={() => choose(color)}
          />
        ))}
        <Box
          component="button"
          type="button"
          aria-label={text('no-color')}
          onClick={() => choose(undefined)}
          sx={{ background: 'none', color: 'text.secondary' }}
        >
          ✕
        </Box>
      </Box>
    </Popover>
  );
}
