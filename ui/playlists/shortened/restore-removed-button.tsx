import Button from '@mui/material/Button';
import { useText } from '../../locales/use-text';
import type { UniversalPlaylist } from '../playlist';
import { restoreRemoved, useShortenedPlaylists } from './shortened-playlists';

/** The way back for a song that the user took out by mistake. Not there while nothing is missing. */
export function RestoreRemovedButton({ source }: { source: UniversalPlaylist }) {
  const text = useText();
  const count = useShortenedPlaylists((playlists) => playlists[source.id]?.removedIds.length ?? 0);
  if (count === 0) return null;
  return (
    <Button size="small" variant="outlined" onClick={() => restoreRemoved(source)}>
      {text('playlist.restore-removed', { count })}
    </Button>
  );
}
