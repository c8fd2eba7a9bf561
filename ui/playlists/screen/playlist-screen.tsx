import Stack from '@mui/material/Stack';
import { type ComponentProps, type ReactNode, useEffect, useRef } from 'react';
import type { ExportTimelineSection } from '../../dj/export/export-tracks';
import { ReadFailure } from '../../kit/answers/read-failure';
import { PageHeader } from '../../kit/page/page-header';
import type { TableHandle } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { useLibraryMatching } from '../matching/use-library-matching';
import type { UniversalPlaylist, UniversalPlaylistTrack } from '../playlist';
import { EditPlaylistDetailsButton } from '../sharing/edit-playlist-details-dialog';
import { SharePlaylistButton } from '../sharing/share-playlist-dialog';
import { usePlaylistStore } from '../store/playlist-store';
import type { PlaylistTrackMetadata } from '../to-wishlist/wishlist-entries';
import { PlaylistTracksTable } from '../track-table/playlist-tracks-table';
import { AddToWishlistButton, ExportButton, MatchButtons } from './playlist-actions';
import { PlaylistProgressCard } from './playlist-progress-card';

type HeaderProps = ComponentProps<typeof PageHeader>;

export interface PlaylistScreenProps
  extends Pick<HeaderProps, 'breadcrumbs' | 'chip' | 'additionalChips' | 'titleActions'> {
  /** The open one, as `useOpenPlaylist` gives it. */
  playlist: UniversalPlaylist;
  /** Unless the page goes by the playlist's own. */
  title?: ReactNode;
  description?: ReactNode;
  /** What the wishlist calls the source: "spotify", "apple-music", "brivora", "ai". */
  provider: string;
  /** A playlist of the user's own can be shared and renamed: its source by any word that `toShareSourceType` knows. */
  shareAs?: string;
  /** Further actions in the head of the page, before and after the usual ones. */
  firstActions?: ReactNode;
  lastActions?: ReactNode;
  /** Further controls in the line above the table, such as filters. */
  tools?: ReactNode;
  /** While more songs are on their way. */
  loading?: { total: number; isAutoLoading: boolean };
  /** Takes the place of the table while there are no songs. */
  emptyContent?: ReactNode;
  /** Only these songs are shown. Counts, exports and the order are those of the whole playlist. */
  shownIds?: ReadonlySet<string>;
  /** Whose curated playlist it is: see `PlaylistTracksTable`. */
  tableProvider?: string;
  trackMetadata?: PlaylistTrackMetadata;
  expansionContent?: (track: UniversalPlaylistTrack) => ReactNode;
  timelineSections?: readonly ExportTimelineSection[];
  /** Stands between the head of the page and the line above the table. */
  children?: ReactNode;
}

/** The page of a playlist, whatever it comes from. While it is shown, the library is searched for its songs. */
export function PlaylistScreen(props: PlaylistScreenProps) {
  const { playlist, provider, shareAs, loading, shownIds, trackMetadata, children } = props;
  const { title = playlist.name, description = playlist.description } = props;
  const text = useText();
  const table = useRef<TableHandle>(null);
  const { isMatching, completed, total, failure, songFailure, retry } = useLibraryMatching(playlist.id);
  const source = { sourcePlaylistName: playlist.name, sourcePlaylistProvider: provider, trackMetadata };
  const { length: count } = playlist.tracks;
  const shared = shareAs && { playlist, sourceType: shareAs, cover: playlist.thumbnail };

  return (
    <>
      <PageHeader
        breadcrumbs={props.breadcrumbs}
        title={title}
        description={description}
        chip={props.chip}
        additionalChips={props.additionalChips}
        titleActions={
          <>
            {shared && <EditPlaylistDetailsButton {...shared} />}
            {props.titleActions}
          </>
        }
      >
        {props.firstActions}
        {shared && <SharePlaylistButton {...shared} />}
        <AddToWishlistButton {...source} />
        <ExportButton playlist={playlist} isMatching={isMatching} timelineSections={props.timelineSections} />
        {props.lastActions}
      </PageHeader>
      {failure !== undefined && (
        <ReadFailure message={text('playlist.choices-not-read')} error={failure as Error} onRetry={retry} />
      )}
      {songFailure !== undefined && !isMatching && (
        <ReadFailure message={text('playlist.songs-not-searched')} error={songFailure as Error} onRetry={retry} />
      )}
      {children}
      {count === 0 && props.emptyContent ? (
        props.emptyContent
      ) : (
        <>
          <Stack
            direction="row"
            sx={{ flexShrink: 0, flexWrap: 'wrap', alignItems: 'center', gap: 1, marginBottom: 1.5 }}
          >
            <MatchButtons provider={provider} table={table} isMatching={isMatching} />
            {props.tools}
          </Stack>
          <PlaylistTracksTable
            tracks={playlist.tracks}
            shownIds={shownIds}
            provider={props.tableProvider}
            expansionContent={props.expansionContent}
            ref={table}
            {...source}
          />
        </>
      )}
      <PlaylistProgressCard
        loadedTracks={count}
        totalTracks={loading?.total ?? count}
        isAutoLoading={loading?.isAutoLoading}
        matchedTracks={Math.min(completed, count)}
        totalTracksToMatch={Math.min(total, count)}
        isMatching={isMatching}
      />
    </>
  );
}

/**
 * Opens what a source says of a playlist, also each time that it says something new, and answers the playlist as the user
 * has it now. Give the same object again as long as the source says the same.
 */
export function useOpenPlaylist(source: UniversalPlaylist | undefined): UniversalPlaylist | undefined {
  useEffect(() => {
    if (source) usePlaylistStore.getState().createPlaylist(source);
  }, [source]);
  return usePlaylistStore(({ getOrFindPlaylist }) => (source ? getOrFindPlaylist(source.id) : undefined));
}
