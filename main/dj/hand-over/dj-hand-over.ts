import { filterWithConcurrency } from '../../../common/concurrency';
import { failureOf, isRefusal } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import type { DataSource } from '../../database/data-source';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { inTurn } from '../../files/turns';
import { inBackground } from '../../in-background';
import { jobs } from '../../jobs';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { DjAppCrateService } from '../crates/crate-service';
import type { DjAppDetector } from '../detection/dj-app-detector';
import type { DjDatabasePropagator, WrittenProgram } from '../propagation/dj-database-propagator';
import type { WrittenTags } from '../propagation/metadata-update';
import { type WaitingCrate, WaitingEdits, type WaitingTags, WRITTEN_PROGRAMS } from './waiting-edits';

interface Collaborators {
  propagator: Pick<DjDatabasePropagator, 'propagateBatch'>;
  crates: Pick<DjAppCrateService, 'finishReplacement'>;
  detector: Pick<DjAppDetector, 'getRunningApps'>;
  drives: Pick<Drives, 'find' | 'isReplaced'>;
}

const SHORTEST_PAUSE_MS = 10_000;
/** Large libraries take long to write, and are written more seldom: the disk has other work to do. */
const PAUSE_PER_WORK = 20;
/** After the first failure, the second and so on. The last one is for all others. */
const RETRY_DELAYS_MS = [10, 30, 60, 300, 900, 3600].map((seconds) => seconds * 1000);
const LONGEST_REST_MS = Math.max(...RETRY_DELAYS_MS);
/** A drive that returns is noticed. This is for one that does so unseen. */
const AWAY_DELAY_MS = 900_000;
/** How often it looks whether a program was closed. Whoever opens it again soon shall find the changes there. */
const OPEN_DELAY_MS = 10_000;
/** Some seven minutes. A program that only saves its library needs no words. */
const FAILURES_BEFORE_NOTICE = 5;
const FILES_AT_ONCE = 8;
const TURN = 'changes for the DJ programs';

/**
 * Carries what was changed here on to the libraries of the DJ programs, many songs at a time, since each library is
 * written as a whole. What one does not take now is kept and tried again: its files are locked or just being saved, a
 * drive is away. An open program gets its changes again once it is closed, since it may write over them until then.
 */
export class DjHandOver {
  readonly #waiting: WaitingEdits;
  readonly #with: Collaborators;
  #timer: NodeJS.Timeout | undefined;
  #lookTimer: NodeJS.Timeout | undefined;
  #wakesAt = Number.POSITIVE_INFINITY;
  #pauseMs = SHORTEST_PAUSE_MS;
  /** Edits that were handed on while their program was open. Thousands can wait for days: only the program is asked for. */
  readonly #untilClosed = new Map<number, WrittenProgram>();
  /** What the user was told since the start: of each program that it is open, and that something else is wrong. */
  readonly #told = new Set<string>();
  #isStopped = false;

  constructor(collaborators: Collaborators, db: DataSource) {
    this.#waiting = new WaitingEdits(db);
    this.#with = collaborators;
  }

  /** To be called when a track has new tags. It is handed on with those that it has by then. */
  addTags(trackId: number, fields: readonly string[]): void {
    this.#waiting.addTags(trackId, fields);
    this.#wakeIn(this.#pauseMs);
  }

  /**
   * To be called before the crates of a duplicate are changed, for those that an open program writes over, and after its
   * deletion, for those that could not be changed.
   */
  addCrates(deletedId: number, keptId: number, crateId: number | null = null): void {
    const count = this.#waiting.addCrates(deletedId, keptId, crateId);
    if (count === 0) return;
    logger.info(`${count} crates may go on naming a deleted file for now`);
    this.#wakeIn(this.#pauseMs);
  }

  /** For the start, and for when a drive has returned. */
  retryAll(): void {
    this.#waiting.makeAllDue();
    this.#wakeIn(this.#pauseMs);
  }

  /** What still waits is handed on after the next start. */
  async stop(): Promise<void> {
    this.#isStopped = true;
    clearTimeout(this.#timer);
    clearTimeout(this.#lookTimer);
    await inTurn(TURN, async () => {});
  }

  /** Hands on what is due. Never fails. */
  async run(): Promise<void> {
    const begin = performance.now();
    try {
      await inTurn(TURN, async () => {
        await this.#wakeThoseOfClosed();
        await this.#handOnTags(this.#waiting.findDueTags());
        await this.#handOnCrates(this.#waiting.findDueCrates());
      });
    } catch (error) {
      logger.error('Handing changes on to the DJ programs failed:', error);
    }
    this.#pauseMs = Math.max(SHORTEST_PAUSE_MS, PAUSE_PER_WORK * (performance.now() - begin));
    const next = this.#isStopped ? undefined : this.#waiting.findNextTime();
    if (!next) return;
    const restMs = next.getTime() - Date.now();
    // No edit rests that long: the clock was set back.
    if (restMs > LONGEST_REST_MS) this.retryAll();
    else this.#wakeIn(Math.max(this.#pauseMs, restMs));
  }

  /** However long the pause is that a large library needs: the program may soon be opened again. */
  #lookAgain(): void {
    if (this.#isStopped || this.#untilClosed.size === 0) return;
    const look = async () => {
      this.#lookTimer = undefined;
      if (await inTurn(TURN, () => this.#wakeThoseOfClosed())) this.#wakeIn(0);
      this.#lookAgain();
    };
    this.#lookTimer ??= setTimeout(
      () => inBackground('looking whether a DJ program was closed', look),
      OPEN_DELAY_MS,
    ).unref();
  }

  /** Says whether there are any. */
  async #wakeThoseOfClosed(): Promise<boolean> {
    if (this.#untilClosed.size === 0) return false;
    const running = await this.#with.detector.getRunningApps();
    const closed = [...this.#untilClosed].filter(([, program]) => !running.includes(program)).map(([id]) => id);
    for (const id of closed) this.#untilClosed.delete(id);
    if (closed.length > 0) this.#waiting.postponeAll(closed, 0);
    return closed.length > 0;
  }

  async #handOnTags(due: WaitingTags[]): Promise<void> {
    const edits = this.#withoutOpen(due);
    if (edits.length === 0) return;
    const paths = [...new Set(edits.map(({ filePath }) => filePath))];
    const there = await this.#findThose(paths);
    const answers = WRITTEN_PROGRAMS.map(async (program) => {
      const own = edits.filter((edit) => edit.program === program && there.has(edit.filePath));
      const files = own.map((edit) => ({ filePath: edit.filePath, changes: toWrittenTags(edit) }));
      const left = files.length > 0 ? await this.#with.propagator.propagateBatch(program, files) : undefined;
      return [program, left] as const;
    });
    const untaken = new Map(await Promise.all(answers));
    // A drive that was pulled has taken its DJ libraries along.
    const stillThere = await this.#findThose([...there]);
    const done: number[] = [];
    const open: WaitingTags[] = [];
    for (const edit of edits) {
      const error = untaken.get(edit.program)?.get(edit.filePath);
      if (!stillThere.has(edit.filePath)) this.#waiting.postpone(edit, edit.failures, AWAY_DELAY_MS);
      else if (!error) done.push(edit.id);
      else if (!isRefusal(error, 'program-runs')) this.#tryLater(edit, edit.filePath, error);
      else {
        open.push(edit);
        this.#tell(edit.program, edit.filePath, error);
      }
    }
    this.#waiting.remove(done);
    this.#waitUntilClosed(open);
  }

  /** A program that is open can write a crate as it knew it, with the deleted song. */
  async #handOnCrates(due: WaitingCrate[]): Promise<void> {
    const done: WaitingCrate[] = [];
    for (const crate of this.#withoutOpen(due)) if (await this.#handOnCrate(crate)) done.push(crate);
    if (done.length === 0) return;
    const running = await this.#with.detector.getRunningApps();
    const isOpen = ({ program }: WaitingCrate) => running.includes(program);
    this.#waitUntilClosed(done.filter(isOpen));
    this.#waiting.remove(done.filter((crate) => !isOpen(crate)).map(({ id }) => id));
  }

  /** Whatever makes all edits due wakes these, too. */
  #withoutOpen<Edit extends WaitingTags | WaitingCrate>(edits: Edit[]): Edit[] {
    const open = new Set(edits.filter(({ id }) => this.#untilClosed.has(id)));
    if (open.size > 0) this.#waitUntilClosed([...open]);
    return edits.filter((edit) => !open.has(edit));
  }

  #waitUntilClosed(edits: (WaitingTags | WaitingCrate)[]): void {
    const ids = edits.map(({ id }) => id);
    this.#waiting.postponeAll(ids, LONGEST_REST_MS);
    for (const { id, program } of edits) this.#untilClosed.set(id, program);
    this.#lookAgain();
  }

  /** The files that are at their places now, on the drives that the library has them on. */
  async #findThose(paths: string[]): Promise<Set<string>> {
    const isThere = async (path: string) =>
      (await askDrive(path, () => exists(path))) && !(await this.#with.drives.isReplaced(path));
    return new Set(await filterWithConcurrency(paths, (path) => isThere(path).catch(() => false), FILES_AT_ONCE));
  }

  /**
   * Each drive has a crate of its own for its songs, all of one name, and the library knows the file of one of them. So the
   * song's own drive will do. False when it has to be tried again.
   */
  async #handOnCrate(edit: WaitingCrate): Promise<boolean> {
    const isAway = async (path: string) => (await this.#with.drives.find(path)) === 'away';
    let waitsForDrive = false;
    try {
      waitsForDrive = await isAway(edit.crateFile);
      const isDone =
        !(waitsForDrive && (await isAway(edit.deletedPath))) && (await this.#with.crates.finishReplacement(edit));
      if (!waitsForDrive || isDone) return true;
      this.#waiting.postpone(edit, edit.failures, AWAY_DELAY_MS);
    } catch (error) {
      if (waitsForDrive) this.#waiting.postpone(edit, edit.failures, AWAY_DELAY_MS);
      else this.#tryLater(edit, edit.crateFile, error as Error);
    }
    return false;
  }

  #tryLater(edit: WaitingTags | WaitingCrate, path: string, error: Error): void {
    const failures = edit.failures + 1;
    this.#waiting.postpone(edit, failures, RETRY_DELAYS_MS[edit.failures] ?? LONGEST_REST_MS);
    if (failures >= FAILURES_BEFORE_NOTICE) this.#tell(edit.program, path, error);
  }

  #tell(program: WrittenProgram, path: string, error: Error): void {
    const topic = `${program} ${isRefusal(error, 'program-runs')}`;
    if (this.#told.has(topic)) return;
    this.#told.add(topic);
    sendToMainWindow('dj:edits-waiting', { program, path, ...failureOf(error) });
  }

  #wakeIn(delayMs: number): void {
    const at = performance.now() + delayMs;
    if (this.#isStopped || at >= this.#wakesAt) return;
    clearTimeout(this.#timer);
    this.#wakesAt = at;
    this.#timer = setTimeout(() => {
      this.#wakesAt = Number.POSITIVE_INFINITY;
      inBackground('handing changes on to the DJ programs', () => this.#runAlone());
    }, delayMs).unref();
  }

  /** While everything has to stand still, it waits for its next turn. */
  async #runAlone(): Promise<void> {
    try {
      await jobs.run(() => this.run());
    } catch (error) {
      this.#wakeIn(this.#pauseMs);
      throw error;
    }
  }
}

/** The DJ programs know no missing values. */
function toWrittenTags({ fields, tags }: WaitingTags): WrittenTags {
  const values = fields.map((field) => [field, tags[field as keyof TrackTags] ?? (field === 'rating' ? 0 : '')]);
  return Object.fromEntries(values);
}
