import { readdirSync, readFileSync } from 'node:fs';

/** Megabytes by the kind of process. */
export type MemoryByProcess = Record<string, number>;

const PAUSE_BETWEEN_LOOKS_MS = 200;

/**
 * What an application and all processes below it hold in memory now. Known on Linux only.
 *
 * A browser's processes share much of their memory. The resident size, which most tools show, counts it once for each of
 * them and makes the browser look several times as big. Here each of those who share a page of memory counts for its part.
 */
export function memoryNow(mainProcess: number): MemoryByProcess {
  const kilobytes: MemoryByProcess = {};
  for (const id of familyOf(mainProcess)) {
    // A process of the browser can end at any moment.
    const share = Number(/^Pss: +(\d+) kB/m.exec(readOfProcess(id, 'smaps_rollup'))?.[1] ?? 0);
    const isPage = readOfProcess(id, 'cmdline').includes('--type=renderer');
    const name = id === mainProcess ? 'main' : isPage ? 'page' : 'browser';
    kilobytes[name] = (kilobytes[name] ?? 0) + share;
  }
  return Object.fromEntries(Object.entries(kilobytes).map(([name, size]) => [name, Math.round(size / 1024)]));
}

/**
 * Looks at the memory again and again until it is asked for the moment in which all processes together held most. The
 * system itself remembers only the peak of each process, from different moments and with the shared memory in it.
 */
export function watchMemory(mainProcess: () => number | undefined): () => MemoryByProcess | undefined {
  let peak: MemoryByProcess | undefined;
  const look = () => {
    const id = mainProcess();
    const now = id === undefined ? {} : memoryNow(id);
    if (totalOf(now) > totalOf(peak)) peak = now;
  };
  const timer = setInterval(look, PAUSE_BETWEEN_LOOKS_MS);
  return () => {
    clearInterval(timer);
    look();
    return peak;
  };
}

/** As in "main 210, page 340, together 550". */
export function describeMemory(memory: MemoryByProcess): string {
  return Object.entries({ ...memory, together: totalOf(memory) })
    .map(([name, megabytes]) => `${name} ${megabytes}`)
    .join(', ');
}

export function totalOf(memory: MemoryByProcess = {}): number {
  return Object.values(memory).reduce((sum, megabytes) => sum + megabytes, 0);
}

/** A process and all that it has started, directly or through others. */
function familyOf(ancestor: number): number[] {
  if (process.platform !== 'linux') return [];
  const ids = readdirSync('/proc').map(Number).filter(Boolean);
  const parents = new Map(ids.map((id) => [id, parentOf(id)]));
  const isOfFamily = (id: number | undefined): boolean =>
    id !== undefined && (id === ancestor || isOfFamily(parents.get(id)));
  return ids.filter(isOfFamily);
}

/** It stands behind the state, which follows the program's name in brackets. */
function parentOf(id: number): number | undefined {
  const parent = /.*\) \S (\d+)/s.exec(readOfProcess(id, 'stat'))?.[1];
  return parent ? Number(parent) : undefined;
}

function readOfProcess(id: number, file: string): string {
  try {
    return readFileSync(`/proc/${id}/${file}`, 'utf8');
  } catch {
    return '';
  }
}
