import { pageTrail } from '../../kit/page/page-trail';
import { usePageMatches } from '../../kit/page/route-handle';
import { useText } from '../../locales/use-text';
import { changesSince } from '../lasting/lasting-changes';
import { findSource } from '../sources';
import { usePlaylistStore } from '../store/playlist-store';
import { NavigateAwayDialog } from './navigate-away-dialog';
import { PlaylistScreen, type PlaylistScreenProps } from './playlist-screen';

interface ImportedPlaylistScreenProps extends Omit<PlaylistScreenProps, 'provider' | 'shareAs'> {
  /** "universal" for files and texts, else a word that `findSource` knows. */
  sourceType: string;
}

/** The page of a playlist that the user has brought here themselves. It asks before their changes get lost. */
export function ImportedPlaylistScreen({ sourceType, ...screen }: ImportedPlaylistScreenProps) {
  const text = useText();
  const isModified = usePlaylistStore(({ isSelectedPlaylistModified }) => isSelectedPlaylistModified);
  // Chosen files are remembered, and what was exported is kept.
  const isLostAtClose = usePlaylistStore(({ selectedPlaylist, handover, exported = handover }) =>
    [handover, exported].every((state) => selectedPlaylist && state && changesSince(state, selectedPlaylist)),
  );
  // The route knows only the name that the playlist came with.
  const breadcrumbs = pageTrail(usePageMatches()).crumbs.map((crumb) =>
    crumb.isCurrent ? { ...crumb, title: screen.playlist.name } : crumb,
  );
  return (
    <>
      <PlaylistScreen
        breadcrumbs={breadcrumbs}
        chip={isModified ? { label: text('playlist.modified'), color: 'warning' } : { label: text('playlist.chip') }}
        provider={findSource(sourceType)?.provider ?? sourceType}
        shareAs={sourceType}
        {...screen}
      />
      <NavigateAwayDialog isModified={isModified} isLostAtClose={isLostAtClose} />
    </>
  );
}
