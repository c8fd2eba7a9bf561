import { logger } from '../../../logger';
import { sessionIdFromFilename, VirtualDJHistoryReader } from '../../virtualdj/history-reader';
import { resolveStoredPath } from '../../virtualdj/stored-path';
import type { VirtualDJTrack } from '../../virtualdj/track';
import { ImportedFiles } from '../import/imported-files';
import { PlayImport } from '../import/play-import';
import type { SyncLibrary } from '../import/sync-library';
import type { LocationOf } from '../program-sync';
import { grouped, type SayProgress, share } from '../sync-report';

/** Brings what was played with one VirtualDJ into the library: the lists of each day, and what is older than they. */
export class VirtualDJHistory {
  readonly #location: LocationOf<'virtualdj'>;
  readonly #library: SyncLibrary;
  readonly #reader: VirtualDJHistoryReader;
  readonly #files: ImportedFiles;
  readonly #plays: PlayImport;

  constructor(location: LocationOf<'virtualdj'>, library: SyncLibrary, programId: number) {
    this.#location = location;
    this.#library = library;
    this.#reader = new VirtualDJHistoryReader(location.basePath);
    this.#files = new ImportedFiles(library.db, programId, 'session');
    this.#plays = new PlayImport(library, programId);
  }

  /** The new lists and those that have grown. Yields how many plays they brought. */
  async importLists(say?: SayProgress): Promise<number> {
    const changed = await this.#files.findChanged(await this.#reader.listSessionFiles());
    await this.#leaveOutToday(changed);
    if (changed.size === 0) return 0;
    logger.info(`Found ${changed.size} changed VirtualDJ history files`);
    // A list that could not be read is still news the next time.
    const entries = await this.#reader.readSessionsFromFiles([...changed.keys()], (file) => changed.delete(file));
    const before = this.#plays.count();
    await this.#plays.savePlays(entries, await this.#finder(), (done) => {
      const message = `Reading play history (${grouped(done)}/${grouped(entries.length)} records)...`;
      say?.('history', 90 + share(done, entries.length, 5), message);
    });
    this.#plays.refreshSets();
    await this.#library.write(changed, ([file, modifiedAt]) => this.#files.note(file, modifiedAt));
    return this.#plays.count() - before;
  }

  /** The database tells when each track was played last. Where the lists begin, they tell more. */
  async importLastPlays(tracks: ReadonlyMap<number, VirtualDJTrack>): Promise<number> {
    const oldest = oldestDay(await this.#reader.listSessionFiles());
    const plays = [...tracks].flatMap(([trackId, { filePath, lastPlay }]) => {
      if (!lastPlay || (oldest && lastPlay >= oldest)) return [];
      return [{ trackId, filePath, playedAt: lastPlay, sessionFile: 'database.xml', sessionKind: 'unknown' as const }];
    });
    return this.#plays.saveLastPlays(plays);
  }

  /** Tracks that were played before they came into the library. */
  async link(): Promise<void> {
    await this.#plays.linkNewTracks(await this.#finder());
  }

  /** VirtualDJ still writes the list of this day. */
  async #leaveOutToday(changed: Map<string, Date>): Promise<void> {
    const now = new Date();
    const today = now.getFullYear() * 10_000 + (now.getMonth() + 1) * 100 + now.getDate();
    const list = [...changed.keys()].find((file) => sessionIdFromFilename(file) === today);
    if (!list || !(await this.#library.programs.isVirtualDJRunning())) return;
    logger.info(`VirtualDJ is running — skipping in-progress M3U: ${list}`);
    changed.delete(list);
  }

  async #finder() {
    const matcher = await this.#library.matcher;
    return (path: string) => matcher.findMatchingTrack(resolveStoredPath(path, this.#location.volumePath));
  }
}

/** Its first moment, where the user is. */
function oldestDay(lists: string[]): Date | undefined {
  const days = lists.flatMap((list) => sessionIdFromFilename(list) ?? []);
  if (days.length === 0) return undefined;
  const day = Math.min(...days);
  return new Date(Math.floor(day / 10_000), (Math.floor(day / 100) % 100) - 1, day % 100);
}
