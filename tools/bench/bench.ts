import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { removeFolder } from '../../tests/folders';
import { PoolSite } from '../../tests/pool-site/pool-site';
import { type MemoryByProcess, watchMemory } from '../process-memory';
import { type DjCollection, makeLibraries } from '../sample-library/make-sample';
import { ProbedApplication } from './probed-application';

const TRACKS = 100_000;
/** The first start reads the DJ programs' libraries, which takes minutes on a machine that has other work. */
const START_LIMIT_MS = 10 * 60_000;

/**
 * What the measurements share: the sample library, and the one application that runs on it. Each is there from the
 * moment when the first measurement asks for it.
 */
export class Bench {
  private made: DjCollection | undefined;
  private running: ProbedApplication | undefined;
  private poolSite: PoolSite | undefined;
  private signedIn: Page | undefined;

  /** The record pool whose site the application finds. */
  readonly pool = 'direct-music-service';

  constructor(private readonly folder: string) {
    rmSync(folder, { recursive: true, force: true });
  }

  /** The tracks, crates and plays that stand in the library and in those of the DJ programs. */
  get collection(): DjCollection {
    if (!this.made) {
      console.log(`Making a library of ${TRACKS} tracks…`);
      mkdirSync(join(this.folder, 'data'), { recursive: true });
      this.made = makeLibraries({ home: this.folder, tracks: TRACKS, seed: 1 });
    }
    return this.made;
  }

  /** For what a measurement makes itself: it needs no sample. */
  get scratch(): string {
    const folder = join(this.folder, 'scratch');
    mkdirSync(folder, { recursive: true });
    return folder;
  }

  /** The home of the user whom the sample library belongs to. */
  get home(): string {
    return this.collection && this.folder;
  }

  get database(): string {
    return join(this.home, 'data', 'harbenlow.db');
  }

  music(folder: 'Collection' | 'Downloads'): string {
    return join(this.home, 'Music', folder);
  }

  /** The application on the sample library. */
  async application(): Promise<ProbedApplication> {
    if (!this.running) {
      this.poolSite = await PoolSite.start();
      this.poolSite.isOpenToAll = true;
      const { HARBENLOW_SITE_SWITCHES = '' } = this.poolSite.environment;
      const HARBENLOW_POOL_SITES = `${this.pool}=${this.poolSite.address()}`;
      const environment = { HARBENLOW_SITE_SWITCHES, HARBENLOW_POOL_SITES };
      this.running = await ProbedApplication.start({ home: this.home, environment });
    }
    return this.running;
  }

  /** Its window, with a user signed in and the work of the start done. */
  async page(): Promise<Page> {
    const { application } = await this.application();
    if (!this.signedIn) {
      this.signedIn = await application.signUp();
      await this.signedIn.setViewport({ width: 1440, height: 900 });
      await application.logged('Startup pipeline complete', START_LIMIT_MS);
    }
    return this.signedIn;
  }

  /** Yields the peak since now. There is none while the application does not run. */
  watchMemory(): () => MemoryByProcess | undefined {
    return watchMemory(() => this.running?.application.process.pid);
  }

  async end(): Promise<void> {
    await this.running?.application.stop();
    await this.poolSite?.stop();
    await removeFolder(this.folder);
  }
}
