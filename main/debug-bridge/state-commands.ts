/*
 * Answers "state.get" with a snapshot of the main process, put together from named sections. `get`
 * checks the list of names, picks the entries of SECTIONS that were asked for and runs their
 * readers at that moment, so nothing is kept between two calls. Several readers ask `has` whether
 * a service can be reached from ServiceManager along its path in SERVICES.
 */
import type { ShellWindow } from '../../platform/desktop-shell';
import { ServiceManager } from '../service-manager';
import { type Command, invalidParams } from './command';

/** Where each service is. One that is nowhere does not exist in this version. */
const SERVICES: Record<string, (features: ServiceManager) => unknown> = {
  trackRepository: ({ library }) => library.tracks,
  folderRepository: ({ library }) => library.folders,
  volumeRepository: ({ library }) => library.volumes.volumes,
  metadataScanner: ({ library }) => library.metadataScanner,
  volumeDetectionService: ({ library }) => library.volumes.detection,
  volumeAutoRescanService: ({ library }) => library.volumes.autoRescan,
  metadataQueueProcessor: ({ tags }) => tags.queue,
  pendingDeletionProcessor: ({ library }) => library.deletion.pendingDeletions,
  audioEngineManager: ({ audioEngine }) => audioEngine.engine,
};

/** What "state.get" tells of each part of the main process. */
const SECTIONS: Record<string, (window: ShellWindow) => unknown> = {
  window: ({ bounds, isMaximized, isVisible, title }) => ({ bounds, isMaximized, isVisible, title }),
  services: () => Object.fromEntries(Object.keys(SERVICES).map((name) => [name, has(name)])),
  memory: () => process.memoryUsage(),
  audio_engine: () => ServiceManager.getInstance().audioEngine.engine.getStatus(),
  metadata_queue: () => ({
    available: has('metadataQueueProcessor'),
    note: 'Use ipc.invoke with metadata-queue:status for full status',
  }),
  scan_progress: () => ({
    available: has('metadataScanner'),
    note: 'Use ipc.invoke with library:scanStatus for full status',
  }),
  volumes: () => ({
    available: has('volumeDetectionService'),
    note: 'Use ipc.invoke with volume:getAll for full volume list',
  }),
};

export const stateCommands: Record<string, Command> = {
  get({ sections = ['all'] }, { window }) {
    if (!Array.isArray(sections) || !sections.every((section) => typeof section === 'string')) {
      throw invalidParams('sections must be an array of strings when provided');
    }
    // A name that SECTIONS does not hold is passed over without an error: ['memory', 'x'] yields
    // just memory, and an empty list yields an empty object. The result follows the order of
    // SECTIONS, not that of the request.
    const wanted = Object.entries(SECTIONS).filter(([name]) => sections.includes('all') || sections.includes(name));
    return Object.fromEntries(wanted.map(([name, read]) => [name, read(window)]));
  },
};

/**
 * The optional call makes a name without an entry in SERVICES count as absent, just like a path
 * that ends in undefined.
 */
function has(service: string): boolean {
  return SERVICES[service]?.(ServiceManager.getInstance()) !== undefined;
}
