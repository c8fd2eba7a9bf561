import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';

interface SystemProcess {
  id: number;
  parent: number;
  command: string;
}

/** What the processes of an application hold in memory, in megabytes. Known on Linux only. */
export class ProcessMemory {
  constructor(private readonly mainProcess: number) {}

  /** Peaks count from now on. */
  resetPeaks(): void {
    for (const { id } of this.processes()) ignoreGone(() => writeFileSync(`/proc/${id}/clear_refs`, '5'));
  }

  peaks(): Record<string, number> {
    return this.sum('VmHWM');
  }

  now(): Record<string, number> {
    return this.sum('VmRSS');
  }

  private sum(entry: string): Record<string, number> {
    const sums: Record<string, number> = {};
    for (const process of this.processes()) {
      const name = this.nameOf(process);
      sums[name] = (sums[name] ?? 0) + readStatus(process.id, entry);
    }
    return sums;
  }

  private nameOf({ id, command }: SystemProcess): string {
    if (id === this.mainProcess) return 'main';
    return command.includes('--type=renderer') ? 'page' : 'browser';
  }

  private processes(): SystemProcess[] {
    if (process.platform !== 'linux') return [];
    const all = execFileSync('ps', ['-eo', 'pid=,ppid=,args='], { encoding: 'utf8' }).split('\n').flatMap(parseLine);
    const below = (parent: number): SystemProcess[] =>
      all.filter((child) => child.parent === parent).flatMap((child) => [child, ...below(child.id)]);
    return [...all.filter(({ id }) => id === this.mainProcess), ...below(this.mainProcess)];
  }
}

function parseLine(line: string): SystemProcess[] {
  const [, id, parent, command = ''] = /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(line) ?? [];
  return id && parent ? [{ id: Number(id), parent: Number(parent), command }] : [];
}

function readStatus(id: number, entry: string): number {
  const status = ignoreGone(() => readFileSync(`/proc/${id}/status`, 'utf8')) ?? '';
  return Math.round(Number(new RegExp(`${entry}:\\s+(\\d+) kB`).exec(status)?.[1] ?? 0) / 1024);
}

/** As in "main 210, page 340". */
export function describeMemory(memory: Record<string, number>): string {
  return Object.entries(memory)
    .map(([name, megabytes]) => `${name} ${megabytes}`)
    .join(', ');
}

/** A process of the browser can end at any moment. */
function ignoreGone<Value>(work: () => Value): Value | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
