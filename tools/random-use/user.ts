import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import type { SerializedTrack } from '../../common/library';
import { Application } from '../../tests/application';
import type { PoolSite } from '../../tests/pool-site/pool-site';
import type { Chance } from '../sample-library/chance';
import type { Drive } from './drive';
import type { List } from './playlist-acts';
import { filesBelow, Songs } from './songs';
import { Told } from './told';

/** The record pools that the user has accounts at. */
export const POOLS = ['direct-music-service', 'djcity'];

/** What the window shows while a pool's site stands beside it. */
const BESIDE_SITE = '[data-testid="pool-view-chrome"]';

/** Somebody who uses the application at random, and the computer they do it on. */
export class User {
  readonly songs = new Songs();
  readonly told = new Told();
  readonly playlists: List[] = [];
  /** What they found wrong since the last look, also in steps that may fail. */
  readonly faults: string[] = [];
  drive: Drive | undefined;
  private running: Application | undefined;
  private isKnown = false;

  constructor(
    readonly home: string,
    readonly chance: Chance,
    readonly pools: PoolSite,
  ) {}

  get application(): Application {
    if (!this.running) throw new Error('The application does not run.');
    return this.running;
  }

  /** The folders that can be added to the library. */
  get musicFolders(): string[] {
    const shelf = join(this.home, 'Music', 'New Music');
    const folders = readdirSync(shelf).map((name) => join(shelf, name));
    return this.drive ? [...folders, this.drive.path] : folders;
  }

  /** All songs on the computer, and on the drive. */
  async files(): Promise<string[]> {
    const folders = [join(this.home, 'Music'), ...(this.drive ? [this.drive.path] : [])];
    return (await Promise.all(folders.map(filesBelow))).flat();
  }

  async start(): Promise<void> {
    const sites = [this.pools.address('spinvault'), this.pools.address('cratebase')];
    const HARBENLOW_POOL_SITES = POOLS.map((slug, index) => `${slug}=${sites[index]}`).join(' ');
    const environment = { ...this.pools.environment, HARBENLOW_POOL_SITES };
    this.running = await Application.start({ home: this.home, environment });
    if (!this.isKnown) await this.signUp();
    this.isKnown = true;
    await this.running.logged('Renderer signaled ready');
  }

  private async signUp(): Promise<void> {
    const page = await this.application.signUp();
    await page.waitForSelector('header');
    for (const slug of POOLS) await this.application.ask('dj:pools:add-subscription', { slug });
    await this.signInToPools();
  }

  /** Where they are not signed in. */
  async signInToPools(): Promise<void> {
    const page = await this.page();
    for (const { slug, lastLoginAt } of await this.application.ask('dj:pools:list-subscriptions')) {
      if (lastLoginAt) continue;
      const isOver = this.application.ask('dj:pools:open-login', { slug });
      await page.waitForSelector(BESIDE_SITE);
      await this.application.ask('dj:pools:close-login', { slug, didSignIn: true });
      await isOver;
      await page.waitForSelector(BESIDE_SITE, { hidden: true });
    }
  }

  /** At any moment, as a power cut would. */
  async kill(): Promise<void> {
    this.application.process.kill('SIGKILL');
    await this.application.ended;
  }

  page(): Promise<Page> {
    return this.application.page();
  }

  async open(path: string): Promise<Page> {
    const page = await this.page();
    await page.goto(new URL(path, page.url()).href);
    return page;
  }

  /** Has the page throw away now what it would throw away some time. */
  async tidyMemory(): Promise<void> {
    const session = await (await this.page()).createCDPSession();
    await session.send('HeapProfiler.collectGarbage');
    await session.detach();
  }

  tracks(): Promise<SerializedTrack[]> {
    return this.application.ask('track:getAll', {});
  }

  /** Those whose files can be reached. */
  async presentTracks(): Promise<SerializedTrack[]> {
    return (await this.tracks()).filter(({ isMissing, isVolumeOffline }) => !isMissing && !isVolumeOffline);
  }

  some<Item>(items: readonly Item[], most: number): Item[] {
    if (items.length === 0) return [];
    const count = this.chance.whole(1, most);
    return [...new Set(Array.from({ length: count }, () => this.chance.pick(items)))];
  }
}
