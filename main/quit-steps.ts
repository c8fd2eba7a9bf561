import { stopDatabase } from './database/start-up';
import { jobs } from './jobs';
import type { ServiceManager } from './service-manager';
import type { QuitStep } from './shell/quit';

/** Stops what runs in the background, in this order. The process ends when all are done, or when time is up. */
export function quitSteps({ features }: ServiceManager): QuitStep[] {
  return [
    { name: 'running jobs', run: () => jobs.close() },
    ...features.toReversed().map((feature) => ({ name: feature.name, run: () => feature.stop?.() })),
    { name: 'the library database', run: stopDatabase },
  ];
}
