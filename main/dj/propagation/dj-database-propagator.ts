import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { logger } from '../../logger';
import { toMetadataUpdate, type UntakenEdits, type WrittenFile } from './metadata-update';
import type { SeratoMetadataWriterService } from './serato-metadata-writer';
import type { VirtualDJMetadataWriterService } from './virtualdj-metadata-writer';

interface Writers {
  virtualDj: Pick<VirtualDJMetadataWriterService, 'writeMetadataBatch'>;
  serato: Pick<SeratoMetadataWriterService, 'writeMetadataBatch'>;
}

/** The programs whose libraries are written. */
export type WrittenProgram = 'serato' | 'virtualdj';

/**
 * Carries tags that were written into files on into the libraries of the DJ programs, which would go on showing the old
 * ones. Tracks that a program does not know are passed over.
 */
export class DjDatabasePropagator {
  readonly #writers: Writers;

  constructor(writers: Writers) {
    this.#writers = writers;
  }

  /**
   * Each library of the program is read and written once, however many files there are. Never rejects: answers what could
   * not be handed on now.
   */
  async propagateBatch(program: WrittenProgram, files: readonly WrittenFile[]): Promise<UntakenEdits> {
    const updates = files
      .map(({ filePath, changes }) => ({ filePath, metadata: toMetadataUpdate(changes) }))
      .filter(({ metadata }) => Object.keys(metadata).length > 0);
    if (updates.length === 0) return new Map();
    const writer = program === 'serato' ? this.#writers.serato : this.#writers.virtualDj;
    try {
      return await writer.writeMetadataBatch(updates);
    } catch (error) {
      const { message } = error as Error;
      addBreadcrumb('dj-sync', `${program}-propagate-error`, { files: updates.length, message });
      logger.warn(`[DjPropagator] ${program} propagation error:`, error);
      return new Map(updates.map(({ filePath }) => [filePath, error as Error]));
    }
  }
}
