// `npm run try-out`: the application with everything that it can be connected to, in a folder of its own.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { buildIfChanged } from '../tools/build.mjs';
import { openApplication } from '../tools/open-application.mjs';
import { makeSample } from '../tools/sample-library/make-sample';
import type { BrivoraTimelineItem } from '../ui/events/brivora-records';
import { accountRoutes } from './cloud/accounts';
import { aiSetRoutes } from './cloud/ai-sets';
import { curatedPlaylistRoutes } from './cloud/curated-playlists';
import { poolRoutes } from './cloud/dj-pools';
import { eventsAccountRoutes } from './cloud/events-account';
import { TRUE_SELECTORS } from './cloud/pool-recipes';
import { streamingRoutes } from './cloud/streaming';
import { SupportDesk, supportRoutes } from './cloud/support';
import { tagSearch } from './cloud/tag-search';
import { userPlaylistRoutes } from './cloud/user-playlists';
import { CONNECT_CODE, EventsService, wedding } from './events-service';
import { MEMBER, PoolSite } from './pool-site/pool-site';
import { songs as poolSongs } from './pool-site/songs';
import { StandInCloud } from './stand-in-cloud';

interface NamedSong {
  artist: string;
  title: string;
  genre: string;
}

const folder = join(import.meta.dirname, '..', 'dist', 'try-out');
const home = join(folder, 'home');
/** The build knows the cloud's address: it need not be built again as long as that stays. */
const [CLOUD_PORT, EVENTS_PORT, POOL_PORT] = [8441, 8442, 8443];
/**
 * Serves both as the playlist's id in the streaming routes and in the link printed below, so the
 * two always agree.
 */
const PLAYLIST = 'summer';

// An existing library is kept with all that was done in it. Only when the folder is gone is a new
// one made.
if (!existsSync(home)) {
  console.log('Making a library of 3,000 songs…');
  await makeSample({ home, tracks: 3000, seed: 1 });
}
/**
 * Reads the database, so it has to come after the library is made.
 */
const owned = songsOfLibrary();
/**
 * Eight songs that the pools offer are added behind up to 32 of the user's own, so the friend's
 * list holds both songs to find and songs to fetch.
 */
const missing = poolSongs.slice(0, 8).map(({ artist, title }) => ({ artist, title, genre: 'House' }));
const friendsList = [...owned.slice(0, 32), ...missing];

const pools = await PoolSite.start(POOL_PORT);
const events = await EventsService.start([eventOnSaturday()], EVENTS_PORT);
const recipe = { version: 1, selectors: TRUE_SELECTORS, extractionSchema: {} };
/**
 * The songs for the AI set start at place 20 of the friend's list: with a full list of 40 that is
 * twelve owned songs and the eight from the pools.
 */
const cloud = await StandInCloud.start(
  [
    accountRoutes(),
    aiSetRoutes({ songs: friendsList.slice(20), other: owned[0] as NamedSong }),
    curatedPlaylistRoutes(curatedPlaylists()),
    poolRoutes({ recipes: { djcity: recipe, 'direct-music-service': recipe }, probes: [], searches: [], reports: [] }),
    eventsAccountRoutes(events),
    streamingRoutes([{ id: PLAYLIST, name: 'Summer', songs: friendsList }]),
    supportRoutes(new SupportDesk()),
    tagSearch(({ artist, title }) => {
      const bestMatch = { artist, title, album: `${title} EP`, genres: ['House'], confidence: 90, labels: [] };
      return { found: true, bestMatch, results: [{ source: 'discogs', ...bestMatch }] };
    }),
    userPlaylistRoutes(),
  ],
  CLOUD_PORT,
);

// All of this must be set before the build, as Vite writes the `VITE_` values into the pages. The
// three servers have to be running by then, because their addresses are among the values. The
// pools' own settings come last and win where a name occurs twice.
Object.assign(process.env, {
  // What runs this file says "development", and the pages would be built for that.
  NODE_ENV: 'production',
  VITE_API_URL: cloud.url,
  VITE_BRIVORA_API_BASE_URL: events.address,
  HOME: home,
  HARBENLOW_USER_DATA: join(home, 'data'),
  HARBENLOW_POOL_SITES: `direct-music-service=${pools.address('spinvault')} djcity=${pools.address('cratebase')}`,
  ...pools.environment,
});
await buildIfChanged(folder);
console.log(`
Any name, address and password make an account. The library lies in ${home}: remove it to begin anew.

  Record pools      Direct Music Service and DJ City: sign in as ${MEMBER.email} with ${MEMBER.password}
                    ${pools.address()}trouble/captcha makes every page ask whether you are human.
                    Also: maintenance, slow, signed-out, none.
  A friend's list   https://open.spotify.com/playlist/${PLAYLIST}
  Brivora Events    connect with the code ${CONNECT_CODE}
`);
/**
 * Arguments given to this script are passed on to the application.
 */
const application = await openApplication(process.argv.slice(2), { folder, isQuiet: true });
// The servers would keep this process alive after the application has closed, so it is ended here.
// The code is null when a signal ended the application, and that counts as 1.
application.on('exit', (code) => process.exit(code ?? 1));

/** Songs that the user has, each by another artist, so that lists from elsewhere find something. */
function songsOfLibrary(): NamedSong[] {
  // Opened for reading only, and closed again before the application starts on the same file.
  const library = new Database(join(home, 'data', 'harbenlow.db'), { readonly: true });
  // Grouping leaves one row for each first-named artist, with the title that sorts first. SQLite
  // takes the genre from the same row as that `min`, so title and genre belong together. Artists
  // without a genre there are dropped, and 60 is the upper limit.
  const found = library
    .prepare(
      `SELECT tags ->> '$.artist[0]' AS artist, min(tags ->> '$.title') AS title, tags ->> '$.genre[0]' AS genre
       FROM tracks WHERE NOT isMissing AND NOT isDeleted AND folderId = 1 AND tags ->> '$.title' IS NOT NULL
       GROUP BY artist HAVING artist IS NOT NULL AND genre IS NOT NULL LIMIT 60`,
    )
    .all() as NamedSong[];
  library.close();
  return found;
}

function eventOnSaturday() {
  const date = new Date();
  // Days until the next Saturday, never today: Wednesday (3) gives 3 and Sunday (0) gives 6, while
  // on a Saturday the 0 becomes 7. `setDate` carries over into the next month by itself.
  date.setDate(date.getDate() + ((6 - date.getDay() + 7) % 7 || 7));
  const { event, timeline, ...plan } = wedding(date);
  const [party, ...others] = timeline as [BrivoraTimelineItem, ...BrivoraTimelineItem[]];
  // Songs 30 to 49 of the user's own, numbered from 1. They go to the first item of the timeline
  // alone, and the other items stay as they are.
  const assigned = owned.slice(30, 50).map((song, index) => ({ order: index + 1, song: { id: `o${index}`, ...song } }));
  // The total counts the assigned songs and one for each other item of the timeline.
  return {
    ...plan,
    event: { ...event, stats: { ...event.stats, totalTracks: assigned.length + others.length } },
    timeline: [{ ...party, songAssignments: assigned }, ...others],
  };
}

function curatedPlaylists() {
  // Each list takes up to 20 songs and starts eight further on, so neighbours overlap by twelve:
  // places 0 to 19, 8 to 27 and 16 to 35. With 32 owned songs in front, only the last list reaches
  // four that the user lacks. The lowest tempo rises with it: 90, 100, 110.
  return ['Warm-up', 'Peak Time', 'Last Hour'].map((title, index) => ({
    id: `curated-${index + 1}`,
    title,
    provider: 'beatport',
    description: 'Picked by people who play every weekend.',
    bpmMin: 90 + 10 * index,
    bpmMax: 128,
    tracksData: friendsList.slice(index * 8, index * 8 + 20).map((song, place) => ({ ...song, position: place + 1 })),
  }));
}
