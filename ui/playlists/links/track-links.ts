/*
 * Asks the cloud for the links of many songs in one request and hands them back by the callers'
 * own ids. Songs are grouped by a key made of artist and title, the request names each key once,
 * and the answer is spread over the ids of its group.
 */
import { z } from 'zod';
import { askCloud } from '../../services/api';
import { type TrackLinks, trackLinksSchema } from '../cloud-records';
import { trackLinksKey } from './track-links-key';

interface LinkedSong {
  id: string;
  artist: string;
  title: string;
}

const answerSchema = z.object({ results: z.record(z.string(), trackLinksSchema) });

/** Where songs can be bought, streamed or downloaded, by the ids that are given here. */
export async function fetchTrackLinks(
  songs: readonly LinkedSong[],
  signal?: AbortSignal,
): Promise<{ results: Record<string, TrackLinks> }> {
  const idsByKey = new Map<string, string[]>();
  const entries: LinkedSong[] = [];
  for (const { id, artist, title } of songs) {
    const named = { artist: artist.trim(), title: title.trim() };
    // The cloud looks songs up by both names, so one without either is left out.
    if (!named.artist || !named.title) continue;
    const key = trackLinksKey(artist, title);
    const ids = idsByKey.get(key) ?? [];
    // The first spelling of a song is the one that is sent.
    if (ids.length === 0) entries.push({ id: key, ...named });
    idsByKey.set(key, [...ids, id]);
  }
  // Four songs with three ids in the map make one skipped; duplicates are in the map and do not
  // count.
  const skipped = songs.length - [...idsByKey.values()].flat().length;
  if (skipped > 0) console.warn(`🔗 Skipped ${skipped} tracks with missing artist/title`);
  if (entries.length === 0) return { results: {} };

  const { results } = await askCloud(answerSchema, ['track-links'], {
    body: entries,
    signal,
    failure: ({ status, statusText, reason }) =>
      `Track links API failed: ${status} - ${reason || `HTTP ${status}: ${statusText}`}`,
  });
  // Keys in the answer that nobody asked for give no entry.
  const linked = Object.entries(results).flatMap(([key, links]) =>
    (idsByKey.get(key) ?? []).map((id) => [id, links] as const),
  );
  return { results: Object.fromEntries(linked) };
}
