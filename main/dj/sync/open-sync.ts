import { DjayProSyncService } from './djay-sync';
import type { ProgramLocation, ProgramSync } from './program-sync';
import { SeratoSyncService } from './serato-sync';
import type { SyncLibrary } from './sync-library';
import { VirtualDJSyncService } from './virtualdj-sync';

/** Who reads a library, whatever program it belongs to. */
export function openSync(location: ProgramLocation, library: SyncLibrary): ProgramSync {
  switch (location.slug) {
    case 'serato':
      return new SeratoSyncService(location, library);
    case 'virtualdj':
      return new VirtualDJSyncService(location, library);
    case 'djay':
      return new DjayProSyncService(location, library);
  }
}
