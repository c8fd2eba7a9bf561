import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { logger } from '../../logger';
import { toMetadataUpdate, type WrittenFile, type WrittenTags } from './metadata-update';
import type { SeratoMetadataWriterService } from './serato-metadata-writer';
import type { VirtualDJMetadataWriterService } from './virtualdj-metadata-writer';

interface Writers {
  virtualDj: Pick<VirtualDJMetadataWriterService, 'writeMetadataBatch'>;
  serato: Pick<SeratoMetadataWriterService, 'writeMetadataBatch'>;
}

/**
 * Carries tags that were written into files on into the libraries of the DJ programs, which would go on showing the old
 * ones. Tracks that a program does not know are passed over. Never rejects.
 */
export class DjDatabasePropagator {
  readonly #writers: Writers;

  constructor(writers: Writers) {
    this.#writers = writers;
  }

  propagate(filePath: string, changes: WrittenTags): Promise<void> {
    return this.propagateBatch([{ filePath, changes }]);
  }

  /** Each library is read and written once, however many files there are. */
  async propagateBatch(files: readonly WrittenFile[]): Promise<void> {
    const updates = files
      .map(({ filePath, changes }) => ({ filePath, metadata: toMetadataUpdate(changes) }))
      .filter(({ metadata }) => Object.keys(metadata).length > 0);
    if (updates.length === 0) return;
    const { virtualDj, serato } = this.#writers;
    const report = (program: 'VirtualDJ' | 'Serato') => (error: unknown) => {
      const message = (error as Error).message;
      addBreadcrumb('dj-sync', `${program.toLowerCase()}-propagate-error`, { files: updates.length, message });
      logger.warn(`[DjPropagator] ${program} propagation error:`, error);
    };
    await Promise.all([
      virtualDj.writeMetadataBatch(updates).catch(report('VirtualDJ')),
      serato.writeMetadataBatch(updates, { allowWriteWhileRunning: false }).catch(report('Serato')),
    ]);
  }
}
