/*
 * Renders the buttons that act on the open playlist: wishlist, export, and opening or selecting
 * rows. The numbers from `usePlaylistCounts` decide what is disabled, and selections and the
 * export mark go back through actions of the playlist store. The wishlist and export buttons keep
 * only whether their dialog is open, while rows are opened and closed through a table handle that
 * is passed in.
 */
import Button from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import { type RefObject, useState } from 'react';
import { ExportPlaylistDialog } from '../../dj/export/export-playlist-dialog';
import type { ExportTimelineSection } from '../../dj/export/export-tracks';
import type { TableHandle } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import type { UniversalPlaylist } from '../playlist';
import { matchedTracks } from '../store/match-counts';
import { usePlaylistStore } from '../store/playlist-store';
import { usePlaylistCounts } from '../store/use-playlist';
import { AddToWishlistDialog } from '../to-wishlist/add-to-wishlist-dialog';
import type { WishSource } from '../to-wishlist/wishlist-entries';

/** Puts what the library does not have of the open playlist on the wishlist. */
export function AddToWishlistButton(source: WishSource) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  const { unmatched } = usePlaylistCounts();
  // A disabled button fires no pointer events, so the span receives them and the hint still shows
  // when nothing is unmatched. `source` is spread last, so a field in it would win over a prop of
  // the same name before it.
  return (
    <>
      <Tooltip title={text('playlist.add-to-wishlist.hint')}>
        <span>
          <Button variant="outlined" disabled={unmatched.length === 0} onClick={() => setOpen(true)}>
            {text('playlist.add-to-wishlist', { count: unmatched.length })}
          </Button>
        </span>
      </Tooltip>
      <AddToWishlistDialog open={isOpen} onClose={() => setOpen(false)} tracks={unmatched} {...source} />
    </>
  );
}

interface ExportButtonProps {
  /**
   * Its name and tracks go into the export, but the count on the button comes from
   * `usePlaylistCounts`. Both agree only if this is the playlist that is open.
   */
  playlist: UniversalPlaylist;
  /**
   * While true, the button shows its loading state, which also disables it in MUI, so the dialog
   * cannot be opened during a search.
   */
  isMatching: boolean;
  /** The parts of an event. Each can become a crate of its own. */
  timelineSections?: readonly ExportTimelineSection[];
}

/** Hands the chosen files of the open playlist to the DJ programs. */
export function ExportButton({ playlist, isMatching, timelineSections }: ExportButtonProps) {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  const { exportable } = usePlaylistCounts();
  // The export dialog is mounted only while it is open, so it starts with fresh state each time
  // and `matchedTracks` is not run for a closed one.
  return (
    <>
      <Button
        variant="contained"
        disabled={exportable === 0}
        loading={isMatching}
        loadingPosition="start"
        onClick={() => setOpen(true)}
      >
        {isMatching ? text('playlist.matching') : text('playlist.export', { count: exportable })}
      </Button>
      {isOpen && (
        <ExportPlaylistDialog
          open
          onClose={() => setOpen(false)}
          onExported={usePlaylistStore.getState().markExported}
          playlistName={playlist.name}
          tracks={matchedTracks(playlist.tracks)}
          timelineSections={timelineSections}
        />
      )}
    </>
  );
}

interface MatchButtonsProps {
  provider: string;
  /**
   * Null until the table has mounted, so the row buttons call through `?.` and do nothing before
   * that.
   */
  table: RefObject<TableHandle | null>;
  isMatching: boolean;
}

/** Opens and closes all rows of the table, and takes all files of all songs or none. */
export function MatchButtons({ provider, table, isMatching }: MatchButtonsProps) {
  const text = useText();
  const { hasMatches } = usePlaylistCounts();
  // Taken with `getState()` and not through the hook, so this line causes no redraw when the store
  // changes.
  const { selectAllMatches } = usePlaylistStore.getState();
  // Files that are found a moment later would be selected all the same.
  const isIncomplete = !hasMatches || isMatching;
  // Opening and closing rows works during a search too; only the two selecting buttons wait for
  // its end and for at least one match.
  return (
    <>
      <Button size="small" variant="outlined" onClick={() => table.current?.expandAll()}>
        {text('playlist.expand-all')}
      </Button>
      <Button size="small" variant="outlined" onClick={() => table.current?.collapseAll()}>
        {text('playlist.collapse-all')}
      </Button>
      <Button
        size="small"
        variant="outlined"
        title={text('playlist.select-all.hint', { provider })}
        disabled={isIncomplete}
        onClick={() => selectAllMatches(true)}
      >
        {text('playlist.select-all')}
      </Button>
      <Button
        size="small"
        variant="outlined"
        title={text('playlist.unselect-all.hint', { provider })}
        disabled={isIncomplete}
        onClick={() => selectAllMatches(false)}
      >
        {text('playlist.unselect-all')}
      </Button>
    </>
  );
}
