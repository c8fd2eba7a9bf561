/*
 * Measures the search for duplicates, by names alone and with sound, and the making of
 * fingerprints for a hundred songs. The two searches share one path: a fresh library with known
 * copies goes to the scanner, the stored pairs are checked against those known copies, and the
 * time is set beside plain fuzzy comparisons. Listening is set beside fpcalc run directly on the
 * same files.
 */
import { execFile } from 'node:child_process';
import { linkSync, mkdirSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { partial_ratio, ratio, token_set_ratio, token_sort_ratio } from 'fuzzball';
import { runWithConcurrency } from '../../common/concurrency';
import type { DuplicateGroup } from '../../common/duplicates';
import { duplicateGroups } from '../../main/database/tables/duplicates';
import { openTestDatabase } from '../../main/database/testing';
import { DatabaseWorkerService } from '../../main/database/worker/database-worker-service';
import { findFpcalc } from '../../main/duplicates/fingerprints/find-fpcalc';
import { FingerprintGenerationService } from '../../main/duplicates/fingerprints/fingerprint-generation';
import { AudioFingerprintRepository } from '../../main/duplicates/fingerprints/fingerprint-repository';
import { DuplicateScanner } from '../../main/duplicates/scan/duplicate-scanner';
import { DuplicateScans } from '../../main/duplicates/scan/duplicate-scans';
import { TrackRepository } from '../../main/library/tracks/track-repository';
import { installTestShell } from '../../platform/testing';
import { makeSampleAudio } from '../../tests/sample-audio';
import { COPIES, DuplicateLibrary } from './duplicate-library';
import type { Figure, Row } from './row';
import { time, timeHere } from './timing';

const SONGS = 100;
/** As many as the application listens to. */
const AT_ONCE = Math.max(1, Math.floor(availableParallelism() * 0.8));

export const duplicates: Row[] = [
  {
    work: `Find ${COPIES} duplicates among 100,000 tracks by their names`,
    limit: { timesBare: 3 },
    // The library is built before the clock starts, and its constructor removes the database files
    // that an earlier row left in the scratch folder.
    measure: ({ scratch }) => scan(new DuplicateLibrary(scratch)),
  },
  {
    work: `Find ${COPIES} duplicates among 100,000 tracks by their names and sound`,
    limit: { timesBare: 6 },
    measure({ scratch }) {
      const library = new DuplicateLibrary(scratch);
      // Has to come before the scan, as this is the one thing that sets the row apart from the one
      // above.
      library.addFingerprints();
      return scan(library);
    },
  },
  {
    work: `Listen to ${SONGS} songs`,
    limit: { timesBare: 1.25 },
    async measure({ scratch }) {
      installTestShell();
      const folder = join(scratch, 'heard');
      mkdirSync(join(folder, 'library'), { recursive: true });
      await makeSampleAudio(join(folder, 'song.mp3'), { seconds: 240, output: ['-b:a', '320k'] });
      const paths = Array.from({ length: SONGS }, (_, number) => join(folder, `${number}.mp3`));
      // Hard links give a hundred paths to one song, without encoding it again or filling the disk
      // with copies.
      for (const path of paths) linkSync(join(folder, 'song.mp3'), path);
      const listen = (path: string) =>
        new Promise((resolve) => {
          execFile('fpcalc', ['-json', path], resolve);
        });
      // The pool takes 80 percent of the processors, rounded down: 6 of 8. A single one would give
      // 0, so the count is raised to 1.
      const bare = await time(() => runWithConcurrency(paths, listen, AT_ONCE));

      const db = openTestDatabase(join(folder, 'library'));
      db.handle.pragma('journal_mode = WAL');
      db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
      const tracks = new TrackRepository(db);
      // The size fits the sample: 240 seconds at 320,000 bits a second, divided by 8, are
      // 9,600,000 bytes. The 1 is the id of the folder row inserted above.
      for (const path of paths) tracks.updateTrackTags(tracks.addTrack(path, 1)?.id ?? 0, { fileSize: 9_600_000 });
      const worker = new DatabaseWorkerService();
      await worker.initialize(db.path);
      const fingerprints = new AudioFingerprintRepository(db, worker);
      const generation = new FingerprintGenerationService(fingerprints, findFpcalc());
      const figure = await timeHere(() => generation.generate());
      const outcome = `${fingerprints.getStats().completed} fingerprints`;
      // The statistics are read by now. Both connections are closed before the folder that holds
      // their database is deleted.
      await worker.close();
      db.close();
      rmSync(folder, { recursive: true });
      return { ...figure, bare, outcome };
    },
  },
];

/** Beside the plain fuzzy measures of as many pairs of names. */
async function scan(library: DuplicateLibrary): Promise<Figure> {
  installTestShell();
  const { db } = library;
  const scanner = new DuplicateScanner(new DuplicateScans(db), db.path);
  let comparisons = 0;
  const figure = await timeHere(async () => {
    // The scanner's own count is kept, because the bare loop below has to do the same number of
    // comparisons.
    comparisons = (await scanner.scan()).totalComparisons;
  });
  const pairs = db.orm.select().from(duplicateGroups).all();
  // A pair is wrong when its two tracks come from different recordings. Such pairs are reported in
  // the outcome and do not make the measurement fail.
  const wrong = pairs.filter(({ track1Id, track2Id }) => !library.areCopies(track1Id, track2Id));
  const sure = wrong.filter(({ confidence }) => confidence === 'high');
  // Counted in pairs, not in copies: a recording that is there three times makes three pairs.
  const found = `${pairs.length - wrong.length} of ${library.countPairs()} pairs`;
  const bare = await time(() => {
    // Goes round the found pairs until the count is reached: with 10 pairs, comparison 24 takes
    // the one at index 4. Without any pairs the index is NaN, the lookup gives undefined, and
    // compareBare returns at once.
    for (let pair = 0; pair < comparisons; pair += 1) compareBare(pairs[pair % pairs.length]);
  });
  db.destroy();
  return { ...figure, bare, outcome: `${found}; ${wrong.length} others, ${sure.length} of them sure` };
}

function compareBare(pair: DuplicateGroup | undefined): void {
  if (!pair) return;
  const { artist = '', title = '' } = pair.track1Metadata;
  const { artist: otherArtist = '', title: otherTitle = '' } = pair.track2Metadata;
  // Three measures for the artists and three for the titles make six for each pair. The results
  // are dropped, since the time is all that counts.
  for (const measure of [ratio, partial_ratio, token_set_ratio]) measure(artist, otherArtist);
  for (const measure of [ratio, partial_ratio, token_sort_ratio]) measure(title, otherTitle);
}
