import { styled } from '@mui/material/styles';
import { type ReactNode, type Ref, useLayoutEffect, useMemo, useRef } from 'react';
import { showNotice } from '../../kit/notice';
import { BaseTable, type TableHandle } from '../../kit/table/base-table';
import { useTableStore } from '../../kit/table/table-store';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useWishlistStore } from '../../wishlist/wishlist-store';
import { matchTrack } from '../matching/use-library-matching';
import type { UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { toWishlistItem, type WishSource } from '../to-wishlist/wishlist-entries';
import { TrackExpansionPanel } from '../track-panel/track-expansion-panel';
import { type PlaylistRow, playlistColumns } from './playlist-columns';

interface PlaylistTracksTableProps extends WishSource {
  /** All of the open playlist, in its order. What a filter hides stays in the playlist: see `shownIds`. */
  tracks: readonly UniversalPlaylistTrack[];
  shownIds?: ReadonlySet<string>;
  /** Whose curated playlist it is: its tables keep their columns apart, and "dj-city" has one more. */
  provider?: string;
  /** Under an open row. The four tabs, unless something else is given. */
  expansionContent?: (track: UniversalPlaylistTrack) => ReactNode;
  ref?: Ref<TableHandle>;
}

const { removeTrack, reorderToNewSequence } = usePlaylistStore.getState();
const fourTabs = (track: UniversalPlaylistTrack) => <TrackExpansionPanel track={track} />;

/** The songs of a playlist, whatever it comes from. */
export function PlaylistTracksTable(props: PlaylistTracksTableProps) {
  const { tracks, shownIds, provider, expansionContent = fourTabs, ref, ...source } = props;
  const text = useText();
  const rows = useRows(tracks);
  const latestSource = useRef<WishSource>(source);
  latestSource.current = source;
  const tableId = provider ? `playlist-${provider}` : 'playlist';
  // Whoever made a playlist gave it an order, which is the first thing to see, however the last one was sorted.
  useLayoutEffect(() => useTableStore.getState().setSorting(tableId, []), [tableId]);
  const djCityMetadata = provider === 'dj-city' ? source.trackMetadata : undefined;

  const columns = useMemo(() => {
    const addToWishlist = async (track: UniversalPlaylistTrack) => {
      const { name } = track;
      try {
        const item = toWishlistItem(track, latestSource.current);
        const { added, skipped } = await useWishlistStore.getState().addItems([item]);
        if (added > 0) showNotice(text('to-wishlist.added-one', { name }), 'success');
        else if (skipped > 0) showNotice(text('to-wishlist.skipped-one', { name }), 'info');
      } catch (error) {
        showNotice(text('to-wishlist.failed', { message: explainFailure(error as Error, text) }), 'error');
      }
    };
    const search = (track: UniversalPlaylistTrack) =>
      matchTrack(track).catch((error) => {
        const message = explainFailure(error, text);
        showNotice(text('match.not-searched', { name: track.name, message }), 'error');
      });
    return playlistColumns({
      text,
      onAddToWishlist: (track) => void addToWishlist(track),
      onSearch: (track) => void search(track),
      onRemove: removeTrack,
      djCityMetadata,
    });
  }, [text, djCityMetadata]);

  return (
    <Cells className="ignore-page-padding">
      <BaseTable
        id={tableId}
        data={rows}
        shownIds={shownIds}
        columns={columns}
        emptyStateMessage={text(tracks.length > 0 ? 'playlist.none-shown' : 'playlist.no-tracks')}
        expansionContent={useMemo(
          () =>
            ({ track }: PlaylistRow) =>
              expansionContent(track),
          [expansionContent],
        )}
        onReOrderRows={(_movedId, ids) => reorderToNewSequence(ids.map(String))}
        ref={ref}
      />
    </Cells>
  );
}

/** Each song with its place. A row stays the same object as long as nothing of it changes, so that it is not drawn anew. */
function useRows(tracks: readonly UniversalPlaylistTrack[]): PlaylistRow[] {
  const latest = useRef<PlaylistRow[]>([]);
  return useMemo(() => {
    const { current: before } = latest;
    latest.current = tracks.map((track, index) => {
      const row = before[index];
      return row?.track === track ? row : { id: track.id, place: index + 1, track };
    });
    return latest.current;
  }, [tracks]);
}

const Cells = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 auto',
  // In a low window the page scrolls, as soon as more than its buttons stands beside the table.
  minHeight: 320,
  '& .place': { fontFamily: 'monospace' },
  '& [aria-expanded=true] > .cell-icon': { rotate: '90deg' },
  '& .match-badge': {
    display: 'inline-flex',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    minWidth: 36,
    height: 22,
    padding: '0 6px',
    border: 0,
    borderRadius: 11,
    background: 'none',
    font: 'inherit',
    fontWeight: 600,
    color: palette.text.secondary,
    '& .cell-icon': { width: 14, height: 14 },
    '&:not([aria-disabled])': { cursor: 'pointer' },
    '&:focus-visible': { outline: `2px solid ${palette.primary.main}` },
    '&[data-state=selected]': { backgroundColor: palette.success.lighter, color: palette.success.darker },
    '&[data-state=offline], &[data-state=found]': {
      backgroundColor: palette.warning.lighter,
      color: palette.warning.darker,
    },
    '&[data-state=none]': { backgroundColor: palette.error.lighter, color: palette.error.darker },
  },
}));
