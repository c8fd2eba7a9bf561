/*
 * Times how long the application takes to find the songs of a long playlist in its library. The
 * songs are read from the database and their titles altered before the watch begins; then the
 * window asks for them through its bridge, and the row shows the time together with the number of
 * songs that had a match without doubt.
 */
import type { TrackMatchQuery } from '../../common/library';
import { openConnection } from '../../main/database/connection';
import type { Bench } from './bench';
import type { Figure, Row } from './row';

const SONGS = 5000;

export const playlists: Row[] = [
  { work: `Match a playlist of ${SONGS} songs`, limit: { milliseconds: 30_000 }, measure: matchPlaylist },
];

async function matchPlaylist(bench: Bench): Promise<Figure> {
  const page = await bench.page();
  const application = await bench.application();
  // This page asks for nothing by itself.
  await page.goto(new URL('/charts', page.url()).href);
  const songs = songsOf(bench.database);
  let matched = 0;
  const figure = await application.watch(async () => {
    const answer = await page.evaluate(matchAll, songs);
    matched = answer.matched;
    return answer.milliseconds;
  });
  return { ...figure, outcome: `${matched} found` };
}

/** Runs in the window and asks as it does: two at a time. */
async function matchAll(songs: TrackMatchQuery[]): Promise<{ milliseconds: number; matched: number }> {
  const begin = performance.now();
  // Both runs of matchNext draw from this one iterator, so each song is asked for once. Looping
  // over the array itself would make both ask for all songs.
  const queue = songs.values();
  let matched = 0;
  const matchNext = async () => {
    for (const song of queue) {
      const found = await RendererBridge?.ipc.invoke('track:match', song);
      if (found?.some(({ isDoubtful }) => !isDoubtful)) matched++;
    }
  };
  await Promise.all([matchNext(), matchNext()]);
  return { milliseconds: performance.now() - begin, matched };
}

/** From all over the library, as a streaming service writes them. Every tenth has a title of somebody else. */
function songsOf(database: string): TrackMatchQuery[] {
  const connection = openConnection(database, { readonly: true });
  // The remainder spreads the songs over the library and keeps their order the same each time: ids
  // 997, 1994 and 2991 come before 1, 998 and 1995.
  const rows = connection
    .prepare<[number], { artist: string; title: string }>(
      `SELECT tags ->> '$.artist[0]' AS artist, tags ->> 'title' AS title FROM tracks
       WHERE artist <> '' AND title <> '' ORDER BY id % 997, id LIMIT ?`,
    )
    .all(SONGS);
  return rows.map(({ artist, title }, index) => ({
    artist,
    title: index % 10 === 0 ? (rows.at(index - 7)?.title ?? title) : `${title} - Remastered 2011`,
  }));
}
