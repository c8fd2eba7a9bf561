/*
 * Imports one Serato library in full, by changed crates only, or one track at a time, and hands
 * plays over to SeratoHistory. The functions of sync-run frame the first two and pass in a run,
 * whose result the methods here fill as they go. In a full sync one SeratoVolume turns stored
 * paths into track ids for matching, crates and plays alike, so that what it has found once is
 * used again. The sync of a single track bypasses all this and reads the audio file itself.
 */
import { dirname } from 'node:path';
import type { DjAppSyncResult } from '../../../../common/dj-sync';
import { readTrackFile } from '../../../library/tags/file-reading';
import { logger } from '../../../logger';
import { SeratoCrateReader } from '../../serato/crate-reader';
import { SeratoDatabaseReader } from '../../serato/database-reader';
import { hasUnwrittenEdits, storeSeratoMarkers } from '../../serato/markers/marker-store';
import { CrateImport, type CrateResult } from '../import/crate-import';
import { ImportedFiles, noteImported } from '../import/imported-files';
import { PlayImport } from '../import/play-import';
import type { SyncLibrary } from '../import/sync-library';
import type {
  DjAppSingleTrackResult,
  HistorySyncResult,
  LocationOf,
  ProgramSync,
  ReportProgress,
} from '../program-sync';
import { type Counts, grouped, type SayProgress, share } from '../sync-report';
import { type LibraryFile, type SyncRun, syncChanges, syncEverything } from '../sync-run';
import { SeratoHistory } from './serato-history';
import { type SeratoCrate, SeratoVolume } from './serato-volume';

/**
 * Brings the crates and plays of one Serato library into ours. Cue points and colours stand in the audio files, where
 * the library's own scan finds them.
 */
export class SeratoSyncService implements ProgramSync {
  readonly #location: LocationOf<'serato'>;
  readonly #library: SyncLibrary;
  readonly #database: SeratoDatabaseReader;
  readonly #file: LibraryFile;

  constructor(location: LocationOf<'serato'>, library: SyncLibrary) {
    this.#location = location;
    this.#library = library;
    this.#database = new SeratoDatabaseReader(location.path);
    // What sync-run needs to know about the database file. The time is a function, so it is asked
    // for anew at each call.
    this.#file = {
      slug: 'serato',
      path: this.#database.getDatabasePath(),
      getModifiedTime: () => this.#database.getModifiedTime(),
    };
  }

  fullSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    return syncEverything(this.#file, this.#library, report, (run, say) => this.#importAll(run, say));
  }

  async #importAll({ programId: program, result }: SyncRun, say: SayProgress): Promise<Counts> {
    const tracks = await this.#database.readTracks();
    result.tracksFound = tracks.length;
    say('database', 12, `Found ${grouped(tracks.length)} tracks in database, reading crates...`);
    const matcher = await this.#library.matcher;
    const volume = new SeratoVolume(this.#location.path, matcher);
    // Undefined means that the folder could not be listed. The tracks of the database are matched
    // all the same, but no crate is imported or removed.
    const crates = await volume.listCrates();
    const files = new ImportedFiles(this.#library.db, program, 'crate');
    // Asked before any crate is read. A crate that is rewritten during the import is then noted
    // with its earlier time and counts as changed in the next sync.
    const changed = await files.findChanged((crates ?? []).map(({ sourceFile }) => sourceFile));
    const paths = new Set(tracks.map(({ filePath }) => filePath));
    // Crates can name songs that the database lacks. The set keeps each path once, and a crate
    // that cannot be read adds none.
    for (const crate of crates ?? []) for (const path of (await crate.readPaths()) ?? []) paths.add(path);

    const count = crates?.length ?? 0;
    say('database', 16, `Matching ${grouped(paths.size)} tracks from ${count} crates to library...`);
    const onMatched = (done: number, total: number) => {
      const message = `Matching database (${grouped(done)}/${grouped(total)} tracks)`;
      say('database', 16 + share(done, total, 8), message, { tracksProcessed: done });
    };
    // Passing findTrack makes the matching prefer this library's own drive. It also fills the
    // cache of the volume, from which the crates later take their tracks.
    const matches = await matcher.findMatchingTracks([...paths], onMatched, volume.findTrack);
    result.tracksMatched = matches.size;
    const tracksProcessed = matches.size;
    const matched = `Matched ${grouped(matches.size)} of ${grouped(paths.size)} tracks to library`;
    say('database', 24, matched, { tracksProcessed });

    say('crates', 25, `Importing crates (0/${count})...`, { tracksProcessed });
    // An empty list would mean that all crates are gone, and they would be removed. An unknown
    // list must not have that effect.
    if (crates) {
      const imported = await this.#importCrates(program, crates, say);
      // Counts the crates that were created, whereas the incremental sync counts the files it has
      // imported.
      result.cratesImported = imported.created;
      await noteImported(this.#library, files, changed, imported.files);
    }
    // Runs even when the crates could not be listed, as plays do not depend on them.
    await new PlayImport(this.#library, program).linkNewTracks(volume.findTrack);
    return { tracksProcessed, cratesProcessed: result.cratesImported };
  }

  async #importCrates(program: number, crates: SeratoCrate[], say: SayProgress): Promise<CrateResult> {
    const crateImport = await this.#crateImport(program, crates);
    // Progress goes from 25 up to 80 here, following on from the steps of the caller.
    const imported = await crateImport.importCrates(crates, (done, total) => {
      const message = `Importing crates (${done}/${total})...`;
      say('crates', 25 + share(done, total, 55), message, { cratesProcessed: done });
    });
    // Only the full sync gets here. After an incremental one, a crate whose file was deleted is
    // still in the library.
    const removed = await crateImport.removeVanished();
    if (removed > 0) logger.info(`Removed ${removed} crates that no longer exist in Serato on ${this.#location.path}`);
    logger.info(`Crate import complete: ${imported.created} new crates created`);
    return imported;
  }

  /** With the other Serato libraries that are there: they can have crates of the same names. */
  async #crateImport(program: number, own: SeratoCrate[]): Promise<CrateImport> {
    const crates: SeratoCrate[] = [];
    const folders: string[] = [];
    for (const { path } of this.#library.locationsOf('serato')) {
      const volume = new SeratoVolume(path, await this.#library.matcher);
      // The caller's own list is used again, so this library is not listed twice and the crates
      // are the very objects that get imported.
      const listed = path === this.#location.path ? own : await volume.listCrates();
      // A library that cannot be listed gives neither crates nor folder. With its folder but no
      // crates it would look as if it had none left.
      if (!listed) continue;
      crates.push(...listed);
      folders.push(volume.cratesFolder);
    }
    return new CrateImport(this.#library, { programId: program, crates, folders });
  }

  incrementalSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    // Handed over as the way out for when looking at changed crates is not enough, for example
    // when the database itself has changed.
    const fullSync = () => this.fullSync(report);
    return syncChanges(this.#file, this.#library, fullSync, (run) => this.#importChangedCrates(run));
  }

  async #importChangedCrates({ programId: program, result }: SyncRun): Promise<void> {
    const reader = new SeratoCrateReader(this.#location.path);
    const files = new ImportedFiles(this.#library.db, program, 'crate');
    // Without a crates folder there is nothing to compare, and the method ends at the next line.
    const changed = await files.findChanged((await reader.exists()) ? await reader.findCrateFiles() : []);
    if (changed.size === 0) return;
    logger.info(`Found ${changed.size} changed crate files`);
    // All crates are listed although only the changed ones are imported, because CrateImport has
    // to know the others as well.
    const crates = (await new SeratoVolume(this.#location.path, await this.#library.matcher).listCrates()) ?? [];
    const crateImport = await this.#crateImport(program, crates);
    const { files: imported, errors } = await crateImport.importCrates(
      crates.filter(({ sourceFile }) => changed.has(sourceFile)),
    );
    result.cratesImported = imported.size;
    result.errors.push(...errors);
    // Only files that were really imported are passed on as done, so one that failed can be tried
    // again.
    await noteImported(this.#library, files, changed, imported);
  }

  syncHistory(report?: ReportProgress): Promise<HistorySyncResult> {
    return new SeratoHistory(this.#location, this.#library).sync(report);
  }

  /** What was edited here and is not in the file yet stays. */
  async syncSingleTrack(trackId: number, filePath: string): Promise<DjAppSingleTrackResult> {
    const { db } = this.#library;
    const result = { cuePoints: 0, loops: 0, success: false };
    try {
      // Taken before the reading starts, so that it is never later than the state of the file that
      // the markers show.
      const readAt = new Date();
      const reading = await readTrackFile({ filePath, folderPath: dirname(filePath) }, logger);
      // A file that cannot be read and one without Serato markers end alike: zero counts and no
      // success.
      const markers = reading.state === 'read' ? reading.seratoMarkers : undefined;
      if (!markers) return result;
      // Asked after the reading, since an edit can be made while that is awaited. Nothing is
      // awaited between this check and the storing. Leaving the edits alone counts as success,
      // with zero counts.
      if (hasUnwrittenEdits(db, trackId)) return { ...result, success: true };
      const { cuePoints, loops } = storeSeratoMarkers(db, [{ trackId, readAt, markers }]);
      logger.debug(`Serato single track sync: ${cuePoints} cue points, ${loops} loops for track ${trackId}`);
      return { cuePoints, loops, success: true };
    } catch (error) {
      // The caller gets a result without success and never an exception.
      logger.error(`Serato single track sync failed for ${filePath}:`, error);
      return result;
    }
  }
}
