/*
 * Times requests from the moment the window sends them until their answer has arrived there. A row
 * is built from a request's name, the arguments of each time it is asked and, for some, a bare way
 * that works straight on the database. The requests run one after the other in the page and their
 * median is the figure; the bare way follows in the bench's own process, after the watch has
 * ended, so it does not disturb the figure.
 */
import type { RequestArguments, RequestName } from '../../common/contract';
import { SET_KINDS, type SetHistoryWindow } from '../../common/set-history';
import { TEXT_TOOL_FIELDS } from '../../common/tags';
import { openConnection } from '../../main/database/connection';
import { NEWEST } from '../sample-library/collection';
import type { Bench } from './bench';
import type { Row } from './row';
import { median, medianTime } from './timing';

const RUNS = 5;
const SEARCHES = 100;
const ALL_SETS: SetHistoryWindow = {
  start: new Date(0).toISOString(),
  end: new Date(NEWEST).toISOString(),
  kinds: [...SET_KINDS],
};

export const requests: Row[] = [
  requestRow('track:getAll', {
    work: 'Load all tracks into the window',
    limit: { timesBare: 2.5 },
    asked: () => Array.from({ length: RUNS }, () => [{ djAppSlug: 'serato' }]),
    bare: ({ database }) => readBareRows(database),
  }),
  requestRow('track:match', {
    work: 'Search for a title',
    limit: { milliseconds: 10 },
    // A hundred different titles, each asked for once, so the median does not hang on a single
    // word.
    asked: ({ database }) => titlesOf(database).map((term) => [{ term }]),
  }),
  requestRow('genres:get-statistics', {
    work: 'Analyse the genres of all tracks',
    limit: { timesBare: 2 },
    // The next ones would get the same analysis.
    asked: () => [[]],
    bare: ({ database }) => countBareGenres(database),
  }),
  requestRow('text-tools:preview', {
    work: 'Show what a text tool would do to every text of all tracks',
    // The outer list holds the times, the inner one the arguments: this is asked once, and the
    // median is that one time.
    asked: () => [[{ operation: { type: 'change-case', mode: 'uppercase' }, fields: [...TEXT_TOOL_FIELDS] }]],
  }),
  // The slowest questions of the home page and of each screen of the set history.
  requestRow('analytics:get-library-health', {
    work: 'Judge the health of all tracks',
    limit: { milliseconds: 1000 },
    asked: () => repeated([]),
  }),
  requestRow('set-history:list-sessions', {
    work: 'List the sets of ten years',
    limit: { milliseconds: 1000 },
    asked: () => repeated([ALL_SETS]),
  }),
  requestRow('set-history:rotation-buckets', {
    work: 'Sort all played tracks by their rotation',
    limit: { milliseconds: 1000 },
    asked: () => repeated([{}]),
  }),
  requestRow('set-history:forgotten-tracks', {
    work: 'Find forgotten tracks',
    limit: { milliseconds: 1000 },
    asked: () => repeated([{}]),
  }),
  requestRow('set-history:track-detail', {
    work: 'Show the history of a track',
    limit: { milliseconds: 1000 },
    asked: () => repeated([{ trackId: 1 }]),
  }),
];

/**
 * The name binds the type of the arguments, so a row with arguments that do not fit its request
 * does not compile.
 */
interface RequestRow<Name extends RequestName> extends Omit<Row, 'measure'> {
  /** The arguments of each time that it is asked. The figure is the median. */
  asked(bench: Bench): RequestArguments<Name>[];
  bare?(bench: Bench): Promise<number>;
}

/**
 * Takes the arguments of one time: repeated([]) asks five times without any, repeated([{}]) five
 * times with one empty object.
 */
const repeated = <Arguments>(asked: Arguments) => Array.from({ length: RUNS }, () => asked);

/** A request as the window sends it. The answers stay there: carrying them here would take longer. */
function requestRow<Name extends RequestName>(name: Name, { asked, bare, ...row }: RequestRow<Name>): Row {
  return {
    ...row,
    async measure(bench) {
      const page = await bench.page();
      const application = await bench.application();
      // This page asks for nothing by itself.
      await page.goto(new URL('/charts', page.url()).href);
      // Puppeteer sends timeRequests into the page as text, so it can use nothing else from this
      // module. Only the measured times come back.
      const figure = await application.watch(async () => median(await page.evaluate(timeRequests, name, asked(bench))));
      return { ...figure, bare: await bare?.(bench) };
    },
  };
}

/** Runs in the window: one after the other. */
async function timeRequests(name: string, requests: unknown[][]): Promise<number[]> {
  // In the page the name is a plain string, so the bridge is cast to take any name. The types in
  // requestRow have already matched name and arguments.
  const ipc = RendererBridge?.ipc as { invoke(name: string, ...asked: unknown[]): Promise<unknown> } | undefined;
  const times: number[] = [];
  for (const asked of requests) {
    const begin = performance.now();
    await ipc?.invoke(name, ...asked);
    times.push(performance.now() - begin);
  }
  return times;
}

function titlesOf(database: string): string[] {
  const connection = openConnection(database, { readonly: true });
  return connection
    .prepare<[number], string>("SELECT tags ->> 'title' FROM tracks ORDER BY id % 997, id LIMIT ?")
    .pluck()
    .all(SEARCHES);
}

async function countBareGenres(database: string): Promise<number> {
  const connection = openConnection(database, { readonly: true });
  // A track with three genres gives three rows here and counts in three groups. The statement is
  // prepared outside the timed work.
  const count = connection.prepare(
    "SELECT value, count(*) FROM tracks, json_each(tags, '$.genre') GROUP BY value ORDER BY value",
  );
  return medianTime(RUNS, () => count.all());
}

function readBareRows(database: string): Promise<number> {
  const connection = openConnection(database, { readonly: true });
  const select = connection.prepare<[], { tags: string }>(
    `SELECT id, filePath, isVideo, folderId, scannedAt, isMissing, createdAt, tags FROM tracks
     WHERE isDeleted = 0 ORDER BY filePath`,
  );
  return medianTime(RUNS, () => {
    // The tags are stored as JSON text, so parsing them is part of the shortest way too. The
    // results are dropped, as only the time matters.
    for (const row of select.all()) JSON.parse(row.tags);
  });
}
