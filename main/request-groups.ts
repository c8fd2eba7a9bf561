/*
 * Connects the window's requests to the services that answer them. A table pairs each group's name
 * with its set-up function, and one loop runs through it with the shared service manager. Entries
 * whose handlers need only some services pick them out here.
 */
import { setupSupportHandlers } from './diagnostics/support-logs';
import { setupDeletedFilesHandlers } from './library/deletion/deleted-files-handlers';
import { setupFolderHandlers } from './library/folders/folder-handlers';
import { setupLibraryHandlers } from './library/scan/scan-handlers';
import { setupTrackHandlers } from './library/tracks/track-handlers';
import { setupVolumeHandlers } from './library/volumes/volume-handlers';
import { logger } from './logger';
import type { ServiceManager } from './service-manager';
import { setupUpdateHandlers } from './shell/updates/update-handlers';

interface RequestGroup {
  name: string;
  setUp(services: ServiceManager): void;
}

/** Who answers the window's requests: one line a feature, registered in this order before the page is loaded. */
const requestGroups: RequestGroup[] = [
  { name: 'Library', setUp: setupLibraryHandlers },
  {
    name: 'Folder',
    // The arrow function calls the method on the scan itself, so that it keeps its `this`, and
    // hands over no more of the scan than that.
    setUp: ({ folders, libraryScan }) =>
      setupFolderHandlers({ folders, notifyFolderRemoved: (id) => libraryScan.notifyFolderRemoved(id) }),
  },
  { name: 'Track', setUp: setupTrackHandlers },
  { name: 'Deleted files', setUp: ({ deletion }) => setupDeletedFilesHandlers(deletion) },
  { name: 'Volume', setUp: setupVolumeHandlers },
  { name: 'Support', setUp: setupSupportHandlers },
  { name: 'Update', setUp: ({ updater }) => setupUpdateHandlers(updater) },
];

export function registerRequestGroups(services: ServiceManager): void {
  for (const { name, setUp } of requestGroups) {
    // Nothing is awaited or caught: a set-up that throws leaves the later groups unregistered, and
    // its own line is not logged.
    setUp(services);
    logger.startup(`${name} IPC handlers setup complete`);
  }
}
