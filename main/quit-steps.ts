import { stopDatabase } from './database/start-up';
import { stopCrashReporter } from './diagnostics/crash-reporter';
import type { ServiceManager } from './service-manager';
import type { QuitStep } from './shell/quit';

/** Stops what runs in the background, in this order. The process ends when all are done, or when time is up. */
export function quitSteps(services: ServiceManager): QuitStep[] {
  const { updater, deletion, libraryScan, metadataScanner, tagReaders, volumeAutoRescan } = services;
  return [
    { name: 'the drives', run: () => volumeAutoRescan.stopMonitoring() },
    { name: 'the library scan', run: () => libraryScan.stopLibraryScan() },
    { name: 'the tag readers', run: () => Promise.all([metadataScanner.stopScanning(), tagReaders.close()]) },
    { name: 'the Deleted folder', run: () => deletion.stop() },
    { name: 'the library database', run: stopDatabase },
    { name: 'the update', run: () => updater?.stop() },
    { name: 'the crash reporter', run: stopCrashReporter },
  ];
}
