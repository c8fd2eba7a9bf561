import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { ProcessMemory } from '../process-memory';
import { ProbedApplication } from './probed-application';

/** What the measurements share: the sample library, and the one application that runs on it. */
export class Bench {
  private running: ProbedApplication | undefined;
  private signedIn: Page | undefined;

  constructor(readonly home: string) {}

  get database(): string {
    return join(this.home, 'data', 'harbenlow.db');
  }

  music(folder: 'Collection' | 'New Music'): string {
    return join(this.home, 'Music', folder);
  }

  /** The application on the sample library. It starts when the first measurement asks for it. */
  async application(): Promise<ProbedApplication> {
    this.running ??= await ProbedApplication.start({ home: this.home });
    return this.running;
  }

  /** Its window, with a user signed in and the work of the start done. */
  async page(): Promise<Page> {
    const { application } = await this.application();
    if (!this.signedIn) {
      this.signedIn = await application.signUp();
      await this.signedIn.setViewport({ width: 1440, height: 900 });
      await application.logged('Startup pipeline complete');
    }
    return this.signedIn;
  }

  /** None while the application does not run. */
  memory(): ProcessMemory | undefined {
    const id = this.running?.application.process.pid;
    return id === undefined ? undefined : new ProcessMemory(id);
  }

  async end(): Promise<void> {
    await this.running?.application.stop();
    rmSync(this.home, { recursive: true, maxRetries: 5 });
  }
}
