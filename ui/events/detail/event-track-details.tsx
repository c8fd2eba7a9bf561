/*
 * Puts the album, tags and notes that came with the event above the usual expansion panel of a
 * track. The block and its divider appear when at least one of the three is there; otherwise the
 * panel stands alone.
 */
import Chip from '@mui/material/Chip';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UniversalPlaylistTrack } from '../../playlists/playlist';
import { TrackExpansionPanel } from '../../playlists/track-panel/track-expansion-panel';
import type { EventTrackMeta } from './event-tracks';

interface EventTrackDetailsProps {
  track: UniversalPlaylistTrack;
  /**
   * The event page looks this up by the track's id, and passes undefined where its map has no
   * entry.
   */
  meta: EventTrackMeta | undefined;
}

/** What the clients say of a song, and below it all that every playlist tells of one. */
export function EventTrackDetails({ track, meta }: EventTrackDetailsProps) {
  // Without metadata the empty object gives no album, no notes and an empty tag list, so
  // tags.length can be read either way.
  const { album, tags = [], notes } = meta ?? {};
  return (
    <>
      {(album || tags.length > 0 || notes) && (
        <>
          <Stack sx={{ gap: 1, paddingBlock: 1.5 }}>
            {album && <Typography variant="body2">{album}</Typography>}
            {tags.length > 0 && (
              <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5 }}>
                {tags.map((tag) => (
                  <Chip key={tag} size="small" label={tag} />
                ))}
              </Stack>
            )}
            {notes && (
              <Typography variant="body2" sx={{ whiteSpace: 'pre-line', color: 'text.secondary' }}>
                {notes}
              </Typography>
            )}
          </Stack>
          <Divider />
        </>
      )}
      <TrackExpansionPanel track={track} />
    </>
  );
}
