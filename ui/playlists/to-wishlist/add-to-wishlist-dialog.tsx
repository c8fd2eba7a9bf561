/*
 * Lists the given songs with a tick box each and sends the ticked ones to the wishlist store. The
 * dialog keeps only which songs are unticked; the chosen songs, the counts and the box for all are
 * worked out from that on each render. Adding turns the chosen songs into wishlist items, then
 * shows a notice and closes, or on failure stays open with the ticks as they were. The rows are
 * virtualized and share the set of unticked ids with the dialog.
 */
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useVirtualizer } from '@tanstack/react-virtual';
import { useState } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useWishlistStore } from '../../wishlist/wishlist-store';
import { creditOf, type UniversalPlaylistTrack } from '../playlist';
import { additionNotice, toWishlistItem, type WishSource } from './wishlist-entries';

interface AddToWishlistDialogProps extends WishSource {
  open: boolean;
  onClose: () => void;
  tracks: readonly UniversalPlaylistTrack[];
}

/**
 * Serves both as the virtualizer's estimate and as the real height of a row. Rows are not
 * measured, so the two must stay equal or the list would drift while scrolling.
 */
const ROW_HEIGHT = 38;

/** Puts songs of a playlist on the wishlist, as a rule those that the library does not have. */
export function AddToWishlistDialog({ open, ...dialog }: AddToWishlistDialogProps) {
  // Unmounting on close throws the state away, so the next opening starts with every song ticked
  // and the button ready.
  return open ? <OpenDialog {...dialog} /> : null;
}

/**
 * What remains in source after the other props are taken out goes to toWishlistItem with each
 * song.
 */
function OpenDialog({ onClose, tracks, ...source }: Omit<AddToWishlistDialogProps, 'open'>) {
  const text = useText();
  // Holds the exceptions, not the choice: an empty set means that all are ticked, also songs that
  // join the list later.
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set());
  const [isAdding, setAdding] = useState(false);
  const chosen = tracks.filter(({ id }) => !unticked.has(id));
  // Without the check of the length an empty list would count as fully chosen, as 0 equals 0. The
  // box for all reads this too: from a partial choice a click ticks everything, from a full one it
  // unticks everything.
  const isEveryChosen = chosen.length === tracks.length && tracks.length > 0;

  const toggle = (id: string) => {
    // A copy, because React skips the render when it gets the same set again.
    const changed = new Set(unticked);
    // delete tells whether the id was there: if so the song is ticked again, if not it becomes
    // unticked.
    if (!changed.delete(id)) changed.add(id);
    setUnticked(changed);
  };
  const add = async () => {
    setAdding(true);
    try {
      const addition = await useWishlistStore.getState().addItems(chosen.map((track) => toWishlistItem(track, source)));
      const notice = additionNotice(addition);
      // There is no notice when nothing was added or skipped; the dialog closes all the same.
      if (notice) showNotice(text(...notice), addition.added > 0 ? 'success' : 'info');
      onClose();
    } catch (error) {
      showNotice(text('to-wishlist.failed', { message: explainFailure(error as Error, text) }), 'error');
      // Only a failure frees the button again. After a success it stays disabled until the dialog
      // is gone, so a second click cannot add twice.
      setAdding(false);
    }
  };

  return (
    <Dialog open fullWidth maxWidth="sm" onClose={onClose}>
      <DialogTitle>{text('to-wishlist.title')}</DialogTitle>
      <DialogContent>
        <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
          <FormControlLabel
            label={text('to-wishlist.select-all')}
            control={
              <Checkbox
                size="small"
                checked={isEveryChosen}
                indeterminate={chosen.length > 0 && !isEveryChosen}
                onChange={() => setUnticked(new Set(isEveryChosen ? tracks.map(({ id }) => id) : []))}
              />
            }
          />
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text('to-wishlist.selected', { count: chosen.length, total: tracks.length })}
          </Typography>
        </Stack>
        <TrackBoxes tracks={tracks} unticked={unticked} onToggle={toggle} />
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={onClose}>
          {text('cancel')}
        </Button>
        <Button size="small" variant="contained" disabled={isAdding || chosen.length === 0} onClick={() => void add()}>
          {text('to-wishlist.add', { count: chosen.length })}
        </Button>
      </DialogActions>
    </Dialog>
  );
}

interface TrackBoxesProps {
  tracks: readonly UniversalPlaylistTrack[];
  unticked: ReadonlySet<string>;
  onToggle: (id: string) => void;
}

/** Thousands of songs can be missing, so only those in sight are drawn. */
function TrackBoxes({ tracks, unticked, onToggle }: TrackBoxesProps) {
  const text = useText();
  // State instead of a ref: the element exists only after the first render, and setting it brings
  // the render in which the virtualizer can measure it.
  const [list, setList] = useState<HTMLElement | null>(null);
  const virtualizer = useVirtualizer({
    count: tracks.length,
    getScrollElement: () => list,
    estimateSize: () => ROW_HEIGHT,
    overscan: 5,
  });
  // Only these rows are in the page. The inner box is as tall as all rows together, and the start
  // of the first drawn row becomes its top padding: if that is the row with index 20, 20 × 38 =
  // 760 px stand in for the rows above.
  const drawn = virtualizer.getVirtualItems();
  return (
    <div ref={setList} style={{ maxHeight: 400, marginLeft: -11, overflow: 'auto' }}>
      <div style={{ height: virtualizer.getTotalSize(), paddingTop: drawn[0]?.start }}>
        {drawn.map(({ index }) => {
          const track = tracks[index];
          return (
            track && (
              <FormControlLabel
                key={track.id}
                sx={{ display: 'flex', height: ROW_HEIGHT, margin: 0 }}
                slotProps={{ typography: { variant: 'body2', noWrap: true } }}
                label={`${creditOf(track) || text('unknown-artist')} - ${track.name}`}
                control={
                  <Checkbox size="small" checked={!unticked.has(track.id)} onChange={() => onToggle(track.id)} />
                }
              />
            )
          );
        })}
      </div>
    </div>
  );
}
