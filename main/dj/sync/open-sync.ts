/*
 * Picks the sync service that fits the slug of a location and hands it that location and the
 * shared library.
 */
import type { SyncLibrary } from './import/sync-library';
import type { ProgramLocation, ProgramSync } from './program-sync';
import { DjayProSyncService } from './programs/djay-sync';
import { SeratoSyncService } from './programs/serato-sync';
import { VirtualDJSyncService } from './programs/virtualdj-sync';

/** Who reads a library, whatever program it belongs to. */
export function openSync(location: ProgramLocation, library: SyncLibrary): ProgramSync {
  // Each case narrows the location to the type its service takes. There is no default, so under
  // strict type checks a new slug fails to compile until it has a case.
  switch (location.slug) {
    case 'serato':
      return new SeratoSyncService(location, library);
    case 'virtualdj':
      return new VirtualDJSyncService(location, library);
    case 'djay':
      return new DjayProSyncService(location, library);
  }
}
