/*
 * Reads one djay Pro library and passes what it holds to the shared importers. A full sync opens a
 * reader, loads all tracks once, and uses that list three times: for the track data, to resolve
 * the uuids in playlists, and for the last plays. The incremental sync wraps the full one, and the
 * sync of a single track reads with a reader of its own. Each reader is closed again, even after a
 * failure.
 */
import type { DjAppSyncResult } from '../../../../common/dj-sync';
import type { DjayProTrack } from '../../djay/djay-track';
import { DjayProDatabaseReader } from '../../djay/library-reader';
import { DjayProPlaylistReader } from '../../djay/playlist-reader';
import { CrateImport } from '../import/crate-import';
import { getFileMtime } from '../import/imported-files';
import { PlayImport } from '../import/play-import';
import { importTracks } from '../import/program-tracks';
import { syncSingleTrack } from '../import/single-track';
import type { SyncLibrary } from '../import/sync-library';
import type { ProgramTrack } from '../import/track-data-import';
import type { DjAppSingleTrackResult, LocationOf, ProgramSync, ReportProgress } from '../program-sync';
import { type Counts, grouped, type SayProgress, share } from '../sync-report';
import { type LibraryFile, type SyncRun, syncChanges, syncEverything } from '../sync-run';

/**
 * The uuid is what playlists refer to, and lastPlayed feeds the history; the import of track data
 * needs neither.
 */
type ImportedTrack = ProgramTrack & Pick<DjayProTrack, 'zUuid' | 'lastPlayed'>;

/** Brings the cue points, playlists and last plays of one library of djay Pro into ours. */
export class DjayProSyncService implements ProgramSync {
  readonly #location: LocationOf<'djay'>;
  readonly #library: SyncLibrary;
  readonly #file: LibraryFile;

  constructor(location: LocationOf<'djay'>, library: SyncLibrary) {
    this.#location = location;
    this.#library = library;
    // The time is asked for through a function, so it is that of the moment of the call and not of
    // when the service was made.
    this.#file = { slug: 'djay', path: location.path, getModifiedTime: () => getFileMtime(location.path) };
  }

  async fullSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    const reader = new DjayProDatabaseReader(this.#location.path);
    try {
      // The await is needed: without it, finally would close the reader while the import still
      // reads from it.
      return await syncEverything(this.#file, this.#library, report, (run, say) => this.#importAll(reader, run, say));
    } finally {
      reader.close();
    }
  }

  async #importAll(
    reader: DjayProDatabaseReader,
    { programId: program, result }: SyncRun,
    say: SayProgress,
  ): Promise<Counts> {
    await reader.open();
    const tracks = await readTracks(reader);
    const context = { library: this.#library, location: this.#location, programId: program, say };
    const found = await importTracks({ ...context, tracks }, result);

    // The result is shared with importTracks, so the number of matches is read only once that has
    // finished.
    const tracksProcessed = result.tracksMatched;
    say('playlists', 70, 'Importing playlists...', { tracksProcessed });
    result.playlistsImported = await this.#importPlaylists(reader, program, tracks, say);
    const counts = { tracksProcessed, playlistsProcessed: result.playlistsImported };
    say('history', 90, 'Importing play history...', counts);
    // This takes the tracks that importTracks gave back by their library id, not the full list,
    // since a play is stored for a track.
    result.historyEntriesImported = await this.#importLastPlays(program, found);
    return counts;
  }

  /** Playlists hang under their folders, which hold no tracks themselves and are not counted. */
  async #importPlaylists(
    reader: DjayProDatabaseReader,
    program: number,
    tracks: ImportedTrack[],
    say: SayProgress,
  ): Promise<number> {
    const matcher = await this.#library.matcher;
    // Playlists name their tracks by uuid while the matcher wants a path, so this map leads from
    // one to the other.
    const paths = new Map(tracks.map(({ zUuid, filePath }) => [zUuid, filePath]));
    const findTrack = (uuid: string) => matcher.findMatchingTrack(paths.get(uuid) ?? '');
    // The playlist reader works on the connection of the open reader, so it must run before
    // fullSync closes that.
    const playlists = await new DjayProPlaylistReader(
      reader.connection,
      reader.schema,
      this.#location,
    ).readAllPlaylists();
    const crates = playlists
      .filter(({ isSmart }) => !isSmart)
      .map(({ isFolder, trackUuids, ...playlist }) => ({
        ...playlist,
        isFolder,
        // A uuid that is not among the tracks read is dropped, but one whose file the library
        // lacks stays as undefined. Of three uuids, one unknown and one without a library track,
        // two entries remain, one of them undefined.
        readTracks: async () => (isFolder ? [] : trackUuids.filter((uuid) => paths.has(uuid)).map(findTrack)),
      }));
    const crateImport = new CrateImport(this.#library, { programId: program, crates });
    // Folders go first, so that they have been imported when the playlists below them follow. The
    // created count of this call is ignored.
    await crateImport.importCrates(crates.filter(({ isFolder }) => isFolder));
    const { created } = await crateImport.importCrates(
      crates.filter(({ isFolder }) => !isFolder),
      (done, total) => {
        const message = `Importing playlists (${grouped(done)}/${grouped(total)})`;
        // Playlists have the stretch from 70 to 88, which stays below the 90 at which the history
        // starts.
        say('playlists', 70 + share(done, total, 18), message, { playlistsProcessed: done });
      },
    );
    return created;
  }

  /** djay does not keep more of what was played. */
  #importLastPlays(program: number, tracks: ReadonlyMap<number, ImportedTrack>): Promise<number> {
    // At most one play comes from each track, and a track without lastPlayed gives none. All of
    // them carry the same session file name.
    const plays = [...tracks].flatMap(([trackId, { filePath, lastPlayed }]) =>
      lastPlayed ? [{ trackId, filePath, playedAt: lastPlayed, sessionFile: 'medialibrary.db' }] : [],
    );
    return new PlayImport(this.#library, program).saveLastPlays(plays);
  }

  /**
   * When syncChanges calls for the work, it is the whole full sync that runs, not a part of it.
   */
  incrementalSync(report?: ReportProgress): Promise<DjAppSyncResult> {
    return syncChanges(this.#file, this.#library, () => this.fullSync(report));
  }

  syncSingleTrack(trackId: number, filePath: string): Promise<DjAppSingleTrackResult> {
    return syncSingleTrack(this.#library, this.#location, { trackId, filePath }, async () => {
      const reader = new DjayProDatabaseReader(this.#location.path);
      try {
        await reader.open();
        // As in fullSync, the await keeps the reader open until the tracks are there. The whole
        // library is read even for one track.
        return await readTracks(reader);
      } finally {
        reader.close();
      }
    });
  }
}

/**
 * Renames trackColor to color, the name the import expects. An undefined color leaves the stored
 * one as it is.
 */
async function readTracks(reader: DjayProDatabaseReader): Promise<ImportedTrack[]> {
  const tracks = await reader.readTracks();
  return tracks.map(({ filePath, trackColor, cuePoints, loops, zUuid, lastPlayed }) => {
    return { filePath, color: trackColor, cuePoints, loops, zUuid, lastPlayed };
  });
}
