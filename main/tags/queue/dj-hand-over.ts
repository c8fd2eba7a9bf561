import type { TagValues } from '../../../common/tags';
import type { DjDatabasePropagator } from '../../dj/propagation/dj-database-propagator';
import type { WrittenFile } from '../../dj/propagation/metadata-update';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { logger } from '../../logger';
import { toWrittenTags } from './merge-changes';
import type { QueuedChanges } from './queued-changes';

interface WrittenChanges extends WrittenFile {
  ids: number[];
  writtenAt: Date;
}

const SHORTEST_PAUSE_MS = 10_000;
/** Large libraries take long to write, and are written more seldom: the disk has other work to do. */
const PAUSE_PER_WORK = 20;

/**
 * Carries what was written into files on to the DJ programs, many files at a time, since each of their libraries is
 * written as a whole. Until then the changes count as being written: the next start repeats what an end of the process
 * has cut off.
 */
export class DjHandOver {
  readonly #changes: Pick<QueuedChanges, 'markWritten' | 'putBack'>;
  readonly #propagator: Pick<DjDatabasePropagator, 'propagateBatch'>;
  #waiting: WrittenChanges[] = [];
  #lastMs = performance.now();
  #pauseMs = SHORTEST_PAUSE_MS;

  constructor(
    changes: Pick<QueuedChanges, 'markWritten' | 'putBack'>,
    propagator: Pick<DjDatabasePropagator, 'propagateBatch'>,
  ) {
    this.#changes = changes;
    this.#propagator = propagator;
  }

  add(filePath: string, values: TagValues, ids: number[], writtenAt: Date): void {
    if (this.#waiting.length === 0) this.#lastMs = performance.now();
    this.#waiting.push({ filePath, changes: toWrittenTags(values), ids, writtenAt });
  }

  get isDue(): boolean {
    return this.#waiting.length > 0 && performance.now() - this.#lastMs >= this.#pauseMs;
  }

  /** Never fails: the files have their tags, whatever becomes of the DJ programs. */
  async run(): Promise<void> {
    if (this.#waiting.length === 0) return;
    const files = this.#waiting;
    this.#waiting = [];
    const beginMs = performance.now();
    try {
      await this.#propagator.propagateBatch(files.map(({ filePath, changes }) => ({ filePath, changes })));
    } catch (error) {
      logger.error('[MetadataQueue] DJ database propagation failed (non-fatal):', error);
    }
    this.#pauseMs = Math.max(SHORTEST_PAUSE_MS, PAUSE_PER_WORK * (performance.now() - beginMs));
    for (const { filePath, ids, writtenAt } of files) {
      // A drive that was pulled has taken its DJ libraries along. They learn of the changes when it is back.
      if (await isThere(filePath)) this.#changes.markWritten(ids, writtenAt);
      else this.#changes.putBack(ids);
    }
  }
}

function isThere(filePath: string): Promise<boolean> {
  return askDrive(filePath, () => exists(filePath)).catch(() => false);
}
