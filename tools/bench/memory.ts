/*
 * Sums up how much memory the processes of a running application have held at their peak, grouped
 * by their part in it. The process tree is read from `ps` anew on each call, and the kernel's own
 * high-water marks are reset and read through /proc, so a measurement calls reset, does its work
 * and then calls read. Away from Linux the process list is empty: reset does nothing and read
 * yields an empty string.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';

interface SystemProcess {
  id: number;
  parent: number;
  command: string;
}

/** The most memory that each process of an application has held at once. Only Linux keeps account of it. */
export class MemoryPeaks {
  constructor(private readonly mainProcess: number) {}

  /** From now on. */
  reset(): void {
    // Writing 5 sets the process's VmHWM back to what it holds at that moment.
    for (const { id } of this.processes()) ignoreGone(() => writeFileSync(`/proc/${id}/clear_refs`, '5'));
  }

  read(): string {
    const sums = new Map<string, number>();
    for (const process of this.processes()) {
      const name = this.nameOf(process);
      // Processes of one name may peak at different moments, so their sum can exceed what they
      // held together.
      sums.set(name, (sums.get(name) ?? 0) + peakOf(process.id));
    }
    return [...sums].map(([name, megabytes]) => `${name} ${Math.round(megabytes)}`).join(', ');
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

function peakOf(id: number): number {
  const status = ignoreGone(() => readFileSync(`/proc/${id}/status`, 'utf8')) ?? '';
  // A process that is gone counts as 0. The kernel writes kilobytes: 204800 kB becomes 200.
  return Number(/VmHWM:\s+(\d+) kB/.exec(status)?.[1] ?? 0) / 1024;
}

/** A process of the browser can end at any moment. */
function ignoreGone<Value>(work: () => Value): Value | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
