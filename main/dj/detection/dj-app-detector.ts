/*
 * Finds DJ programs by the libraries they leave on disk and, apart from that, by their processes,
 * so a program can be running without counting as installed. Two answers are kept for 30 seconds,
 * each with the time at which it was asked for: the list of programs, and per slug whether it
 * runs. getRunningApps goes past both. The places of the system are fetched anew for each search,
 * while the platform for the process check is fixed on construction.
 */
import { dirname } from 'node:path';
import type { DjAppInfo } from '../../../common/dj';
import { DJ_PROGRAM_NAMES } from '../../../common/dj';
import { exists } from '../../files/not-found';
import { logger } from '../../logger';
import { DjayProDatabaseReader } from '../djay/library-reader';
import { seratoDatabasePath, seratoSqlitePath } from '../serato/serato-folders';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import { type ListProcesses, RunningPrograms } from './running-programs';
import { computeVolumeRoot, findSeratoVolumes, hasSeratoData, type SeratoVolumeInfo } from './serato-volumes';

const CACHE_TTL_MS = 30_000;
/** Somebody waits for the answer. */
const MOST_CHECKS = 20;
/**
 * One object shared by every list that is handed out. Writing a file needs no program, so it
 * counts as installed and never as running.
 */
const M3U: DjAppInfo = { slug: 'm3u', name: 'M3U File', installed: true, running: false };

interface Detection {
  places?: () => SystemPlaces;
  listProcesses?: ListProcesses;
}

/** Tells which DJ programs are on this computer, where they keep their libraries, and which of them run. */
export class DjAppDetector {
  readonly #places: () => SystemPlaces;
  readonly #processes: RunningPrograms;
  #installed: { apps: DjAppInfo[]; at: number } | undefined;
  readonly #running = new Map<string, { isRunning: boolean; at: number }>();

  constructor({ places = systemPlaces, listProcesses }: Detection = {}) {
    this.#places = places;
    this.#processes = new RunningPrograms(places().platform, listProcesses);
  }

  /** The programs that playlists can be exported to, installed or not, and plain playlist files. */
  async detectInstalledApps(): Promise<DjAppInfo[]> {
    // Taken before the search, so a slow one shortens how long its answer is kept: after a search
    // of 5 seconds it holds for 25 more.
    const at = Date.now();
    if (this.#installed && at - this.#installed.at < CACHE_TTL_MS) return this.#installed.apps;
    // Neither of these rejects, as #detect catches errors, so trouble with one program does not
    // cost the other.
    const programs = await Promise.all([this.detectSerato(), this.detectVirtualDJ()]);
    this.#installed = { apps: [...programs, M3U], at };
    return this.#installed.apps;
  }

  /** As it was within the last half minute. Programs that nothing is written to count as not running. */
  async isAppRunning(slug: string): Promise<boolean> {
    const at = Date.now();
    const known = this.#running.get(slug);
    if (known && at - known.at < CACHE_TTL_MS) return known.isRunning;
    // An unknown slug, and djay too, gives undefined here and is kept as false. If the check
    // throws, nothing is kept and the next call asks again.
    const isRunning = (await this.#check(slug)) ?? false;
    this.#running.set(slug, { isRunning, at });
    return isRunning;
  }

  /** As it is now. */
  async getRunningApps(): Promise<string[]> {
    const slugs = ['serato', 'virtualdj'];
    const answers = await Promise.all(slugs.map((slug) => this.#check(slug)));
    // Promise.all keeps the order of slugs, so the index joins each answer to its program.
    return slugs.filter((_slug, index) => answers[index]);
  }

  detectSerato(): Promise<DjAppInfo> {
    return this.#detect('serato', async () => {
      const [first] = await this.detectSeratoVolumes();
      // Without a volume this is undefined, which #detect takes as not installed.
      return first && this.getSeratoLocation(first);
    });
  }

  detectVirtualDJ(): Promise<DjAppInfo> {
    return this.#detect('virtualdj', async () => (await this.#virtualDjDatabases())[0]?.basePath);
  }

  detectSeratoVolumesDetailed(): Promise<SeratoVolumeInfo[]> {
    return findSeratoVolumes(this.#places(), MOST_CHECKS);
  }

  async detectSeratoVolumes(): Promise<string[]> {
    return (await this.detectSeratoVolumesDetailed()).map(({ seratoDir }) => seratoDir);
  }

  hasSeratoData(folder: string): Promise<boolean> {
    return hasSeratoData(folder);
  }

  computeVolumeRoot(folder: string): string {
    return computeVolumeRoot(folder, this.#places());
  }

  isSeratoRunning(): Promise<boolean> {
    return this.#processes.isSeratoRunning();
  }

  isVirtualDJRunning(): Promise<boolean> {
    return this.#processes.isVirtualDJRunning();
  }

  isDjayProRunning(): Promise<boolean> {
    return DjayProDatabaseReader.isDjayProRunning(this.#places());
  }

  /** By the library that it keeps: versions from 4 on have another one beside the old files. */
  async detectSeratoVersion(): Promise<'v4' | 'v3' | undefined> {
    const sqlite = this.getSeratoV4SqlitePath();
    // A check that fails counts as no file, and the search goes on to the older kind of library.
    if (sqlite && (await exists(sqlite).catch(() => false))) {
      logger.debug('Serato v4 detected: master.sqlite found');
      return 'v4';
    }
    if ((await this.detectSeratoVolumes()).length === 0) return undefined;
    logger.debug('Serato v3 detected: database V2 found, no master.sqlite');
    return 'v3';
  }

  /**
   * Gives the path on macOS and Windows whether or not a file is there, so callers have to check.
   */
  getSeratoV4SqlitePath(): string | undefined {
    const places = this.#places();
    return ['darwin', 'win32'].includes(places.platform) ? seratoSqlitePath(places) : undefined;
  }

  getSeratoLocation(volume: string): string {
    return dirname(seratoDatabasePath(volume));
  }

  async getDjayProDatabasePath(): Promise<string | undefined> {
    return (await this.#djayDatabases())[0]?.path;
  }

  clearCache(): void {
    this.#installed = undefined;
    this.#running.clear();
  }

  /**
   * Fills app step by step and does not reject. If finding the library fails, the process is not
   * asked for and both flags stay false. If only the process check fails, installed and location
   * are kept.
   */
  async #detect(slug: 'serato' | 'virtualdj' | 'djay', findLibrary: () => Promise<string | undefined>) {
    const app: DjAppInfo = { slug, name: DJ_PROGRAM_NAMES[slug], installed: false, running: false };
    try {
      const location = await findLibrary();
      if (location) Object.assign(app, { installed: true, location });
      // djay needs its own question, because #check does not know it and the answer would be
      // false.
      app.running = slug === 'djay' ? await this.isDjayProRunning() : ((await this.#check(slug)) ?? false);
    } catch (error) {
      logger.debug(`${slug === 'serato' ? 'Serato' : app.name} detection error:`, error);
    }
    return app;
  }

  async #check(slug: string): Promise<boolean | undefined> {
    if (slug === 'serato') return this.isSeratoRunning();
    if (slug === 'virtualdj') return this.isVirtualDJRunning();
    return undefined;
  }

  #virtualDjDatabases() {
    return VirtualDJDatabaseReader.findDatabases(this.#places());
  }

  #djayDatabases() {
    return DjayProDatabaseReader.findDatabases(this.#places());
  }
}
