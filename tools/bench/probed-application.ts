import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Application, type StartOptions } from '../../tests/application';
import type { Figure } from './row';

/** The real application with the probe in its main process. */
export class ProbedApplication {
  private constructor(readonly application: Application) {}

  /** Starts it and waits until its window can be used. */
  static async start(options?: StartOptions): Promise<ProbedApplication> {
    return new ProbedApplication(await Application.start(withProbe(options)));
  }

  /** Only starts its process. */
  static async launch(options?: StartOptions): Promise<ProbedApplication> {
    return new ProbedApplication(await Application.launch(withProbe(options)));
  }

  /** Since this was last asked. */
  async longestHold(): Promise<number> {
    return Number(await this.ask(''));
  }

  /** Throws an error in the main process that nobody catches. */
  async fail(): Promise<void> {
    await this.ask('fail');
  }

  /** The work yields its milliseconds. */
  async watch(work: () => Promise<number>): Promise<Figure> {
    await this.longestHold();
    const milliseconds = await work();
    return { milliseconds, longestHold: await this.longestHold() };
  }

  private async ask(path: string): Promise<string> {
    const port = /\[probe\] (\d+)/.exec(this.application.log)?.[1];
    const answer = await fetch(`http://127.0.0.1:${port}/${path}`);
    return answer.text();
  }
}

function withProbe(options: StartOptions = {}): StartOptions {
  const probe = pathToFileURL(join(import.meta.dirname, 'probe.mjs'));
  return { ...options, environment: { NODE_OPTIONS: `--import=${probe}`, ...options.environment } };
}
