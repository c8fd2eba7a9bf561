/*
 * Reads one VirtualDJ database and its lists into the library, either completely or only where
 * files have changed. A full sync runs in a fixed order: tracks first, then playlists, then plays,
 * because the last plays are taken from the tracks just found. An incremental sync leaves the
 * tracks alone and handles changed playlist files and history lists, with the full sync at hand as
 * a fallback. Playlists always pass through a crate import that also knows the lists of the other
 * VirtualDJ locations. Counts and errors gather in the result of the run, which every step shares.
 */
import { basename } from 'node:path';
import type { DjAppSyncResult } from '../../../../common/dj-sync';
import { logger } from '../../../logger';
import { VirtualDJDatabaseReader } from '../../virtualdj/database-reader';
import { VirtualDJPlaylistReader } from '../../virtualdj/playlist-reader';
import { CrateImport, type CrateResult, type ProgramCrate } from '../import/crate-import';
import { getFileMtime, ImportedFiles, noteImported } from '../import/imported-files';
import { importTracks } from '../import/program-tracks';
import { syncSingleTrack } from '../import/single-track';
import type { SyncLibrary } from '../import/sync-library';
import type { DjAppSingleTrackResult, LocationOf, ProgramSync, ReportProgress } from '../program-sync';
import { type Counts, grouped, type SayProgress, share } from '../sync-report';
import { type LibraryFile, type SyncRun, syncChanges, syncEverything } from '../sync-run';
import { VirtualDJHistory } from './virtualdj-history';
import { listPlaylists } from './virtualdj-playlists';

/** Brings the cue points, playlists and plays of one VirtualDJ database into the library. */
export class VirtualDJSyncService implements ProgramSync {
  readonly #location: LocationOf<'virtualdj'>;
  readonly #library: SyncLibrary;
  readonly #database: VirtualDJDatabaseReader;
  readonly #file: LibraryFile;

  constructor(location: LocationOf<'virtualdj'>, library: SyncLibrary) {
    this.#location = location;
    this.#library = library;
    this.#database = new VirtualDJDatabaseReader(location.path, location.volumePath);
    // The modification time is a function, so it is read from the disk when asked for and not when
    // the service is constructed.
    this.#file = { slug: 'virtualdj', path: location.path, getModifiedTime: () => getFileMtime(location.path) };
  }

  fullSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    return syncEverything(this.#file, this.#library, report, (run, say) => this.#importAll(run, say));
  }

  async #importAll({ programId: program, result }: SyncRun, say: SayProgress): Promise<Counts> {
    const tracks = await this.#database.readTracks();
    const context = { library: this.#library, location: this.#location, programId: program, say };
    // The found tracks are kept for importLastPlays below, so the database is read only once in a
    // full sync.
    const found = await importTracks({ ...context, tracks }, result);

    const tracksProcessed = result.tracksMatched;
    say('playlists', 70, 'Importing playlists...', { tracksProcessed });
    const playlists = await this.#importPlaylists(program, (done, total) => {
      const message = `Importing playlists (${grouped(done)}/${grouped(total)})`;
      // Progress starts at 70 and gets a share of 18 for the lists. With all of them done that
      // makes 88, which stays below the 90 of the history step.
      say('playlists', 70 + share(done, total, 18), message, { playlistsProcessed: done });
    });
    result.playlistsImported = playlists.created;

    const counts = { tracksProcessed, playlistsProcessed: playlists.created };
    say('history', 90, 'Importing play history...', counts);
    const history = new VirtualDJHistory(this.#location, this.#library, program);
    // The two imports run one after the other and their counts are added: 40 from the lists and 5
    // last plays give 45. Linking waits for both, so it sees the entries of either.
    result.historyEntriesImported = (await history.importLists(say)) + (await history.importLastPlays(found));
    await history.link();
    return counts;
  }

  /** Once more all of them, since tracks can have come into the library. */
  async #importPlaylists(program: number, onProgress: (done: number, total: number) => void): Promise<CrateResult> {
    const own = await listPlaylists(this.#location, await this.#library.matcher);
    const files = new ImportedFiles(this.#library.db, program, 'crate');
    // Changed files are determined before the import but noted after it. If the import throws,
    // nothing is noted and the same files count as changed next time. The import itself takes all
    // lists, changed or not.
    const changed = await files.findChanged(own.map(({ sourceFile }) => sourceFile));
    const imported = await (await this.#crateImport(program, own)).importCrates(own, onProgress);
    await noteImported(this.#library, files, changed, imported.files);
    return imported;
  }

  /** With the playlists of other drives: what has one name is one playlist here. */
  async #crateImport(programId: number, own: ProgramCrate[]): Promise<CrateImport> {
    const crates: ProgramCrate[] = [];
    for (const location of this.#library.locationsOf('virtualdj')) {
      const isOwn = location.path === this.#location.path;
      // The lists of this location were already read by the caller and are reused. Only the other
      // locations are read here, and they keep the order that locationsOf gives.
      crates.push(...(isOwn ? own : await listPlaylists(location, await this.#library.matcher)));
    }
    return new CrateImport(this.#library, { programId, crates });
  }

  incrementalSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    // The report goes only to the full sync. The incremental steps below send no progress.
    const fullSync = () => this.fullSync(report);
    return syncChanges(this.#file, this.#library, fullSync, async (run) => {
      await this.#importChangedPlaylists(run);
      const history = new VirtualDJHistory(this.#location, this.#library, run.programId);
      run.result.historyEntriesImported = await history.importLists();
    });
  }

  async #importChangedPlaylists({ programId: program, result }: SyncRun): Promise<void> {
    const files = new ImportedFiles(this.#library.db, program, 'crate');
    const reader = new VirtualDJPlaylistReader(this.#database.getMyListsPath());
    const changed = await files.findChanged(await reader.getAllPlaylistFiles());
    // Leaves before any list is read or matched, so a sync without changes stays cheap and the
    // playlist count is untouched.
    if (changed.size === 0) return;
    logger.info(`Found ${changed.size} changed playlist files`);
    const own = await listPlaylists(this.#location, await this.#library.matcher);
    const crateImport = await this.#crateImport(program, own);
    // The crate import was given all own lists, but only those from changed files are imported.
    // The unchanged ones must still be known to it, since lists with one name form one playlist.
    const imported = await crateImport.importCrates(own.filter(({ sourceFile }) => changed.has(sourceFile)));
    result.playlistsImported = imported.files.size;
    result.errors.push(...imported.errors);
    await noteImported(this.#library, files, changed, imported.files);
  }

  syncSingleTrack(trackId: number, filePath: string): Promise<DjAppSingleTrackResult> {
    // Only the file name goes to the reader, such as a.mp3 for /Music/a.mp3, while the full path
    // travels in the request beside it. The database is not read until this function is called.
    const readTracks = () => this.#database.readTracks(basename(filePath));
    return syncSingleTrack(this.#library, this.#location, { trackId, filePath }, readTracks);
  }
}
