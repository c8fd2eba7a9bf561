import { normalizeKeyToCamelot } from '../../../common/camelot';
import { splitArtists, type UniversalPlaylistTrack } from '../../playlists/playlist';
import type { BrivoraEventDetail, BrivoraSong } from '../brivora-records';

/** What only the event says of a song. */
export interface EventTrackMeta {
  notes?: string;
  tags?: string[];
  album?: string;
}

interface EventTracks {
  tracks: UniversalPlaylistTrack[];
  /** By the track's id. */
  trackMetadata: ReadonlyMap<string, EventTrackMeta>;
  /** The tracks of each part of the timeline, by its id. */
  timelineTrackIds: ReadonlyMap<string, string[]>;
}

/** The songs of an event as a playlist. One that two clients wished for under different ids stands there once. */
export function buildEventTracks({ musicPlan, timeline }: BrivoraEventDetail): EventTracks {
  const tracks = new Map<string, UniversalPlaylistTrack>();
  const trackMetadata = new Map<string, EventTrackMeta>();
  const places = new Map((timeline?.items ?? []).map(({ id }) => [id, new Map<string, number>()]));

  for (const song of musicPlan?.songs ?? []) {
    const id = eventSongKey(song);
    if (!tracks.has(id)) tracks.set(id, eventSongToTrack(song));
    const { notes, tags, album } = trackMetadata.get(id) ?? {};
    trackMetadata.set(id, {
      notes: notes || song.notes || undefined,
      tags: tags?.length ? tags : (song.tags ?? undefined),
      album: album || song.album || undefined,
    });
    for (const { timelineItemId, order } of song.timelineItems) {
      const ofItem = places.get(timelineItemId);
      if (ofItem && !ofItem.has(id)) ofItem.set(id, order ?? 0);
    }
  }
  const inOrder = ([itemId, ofItem]: [string, Map<string, number>]): [string, string[]] => [
    itemId,
    [...ofItem].sort(([, one], [, other]) => one - other).map(([id]) => id),
  ];
  return { tracks: [...tracks.values()], trackMetadata, timelineTrackIds: new Map([...places].map(inOrder)) };
}

/** A song has one key, whoever wished for it: chosen files are remembered by it. */
function eventSongKey({ spotifyId, title, artist }: BrivoraSong): string {
  if (spotifyId) return `sp:${spotifyId}`;
  return `raw:${[title, artist].map((words) => (words ?? '').trim().toLowerCase()).join('|')}`;
}

function eventSongToTrack(song: BrivoraSong): UniversalPlaylistTrack {
  const id = eventSongKey(song);
  return {
    id,
    name: song.title ?? '',
    artists: splitArtists(song.artist).map((name, index) => ({ id: `${id}-artist-${index}`, name })),
    bpm: song.bpm && song.bpm > 0 ? song.bpm : null,
    key: normalizeKeyToCamelot(song.key),
  };
}
