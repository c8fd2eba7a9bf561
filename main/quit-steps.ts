import { stopDatabase } from './database/start-up';
import { stopCrashReporter } from './diagnostics/crash-reporter';
import type { ServiceManager } from './service-manager';
import type { QuitStep } from './shell/quit';

/** Stops what runs in the background, in this order. The process ends when all are done, or when time is up. */
export function quitSteps({ updater, deletion }: ServiceManager): QuitStep[] {
  return [
    { name: 'the Deleted folder', run: () => deletion.stop() },
    { name: 'the library database', run: stopDatabase },
    { name: 'the update', run: () => updater?.stop() },
    { name: 'the crash reporter', run: stopCrashReporter },
  ];
}
