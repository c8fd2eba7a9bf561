import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Connection, Protocol } from 'puppeteer-core';
import type { SiteDownloadOptions, SiteFile } from '../../shell-sites';
import { inBackground } from '../background';

type Begin = Protocol.Browser.DownloadWillBeginEvent;
type Progress = Protocol.Browser.DownloadProgressEvent;

/** Takes a file that the site offers, when one is awaited. */
export class SiteDownloads {
  isAwaited = false;
  readonly #browser: Connection;
  readonly #isShown: boolean;
  readonly #onEnd: (pageId: string) => void;

  /** `onEnd` hears of every file that was saved, or given up, in which page it began. */
  constructor(browser: Connection, isShown: boolean, onEnd: (pageId: string) => void) {
    this.#browser = browser;
    this.#isShown = isShown;
    this.#onEnd = onEnd;
  }

  async setUp(): Promise<void> {
    const pages = new Map<string, string>();
    this.#browser.on('Browser.downloadWillBegin', ({ guid, frameId }) => pages.set(guid, frameId));
    this.#browser.on('Browser.downloadProgress', ({ guid, state }) => {
      const pageId = pages.get(guid);
      if (state === 'inProgress' || !pageId) return;
      pages.delete(guid);
      this.#onEnd(pageId);
    });
    await this.#awaitNone();
  }

  /** Takes the first file that comes, unless it was asked for before. */
  async take(
    begin: () => Promise<unknown>,
    { folder, signal, onProgress }: SiteDownloadOptions,
    askedBefore: readonly string[],
  ): Promise<SiteFile> {
    const browser = this.#browser;
    const late = new Set(askedBefore);
    let offer: Begin | undefined;
    const listening = new AbortController();
    const file = new Promise<SiteFile>((resolve, reject) => {
      const take = (event: Begin) => {
        if (!late.delete(event.url)) offer ??= event;
        if (event !== offer) inBackground(browser.send('Browser.cancelDownload', { guid: event.guid }));
      };
      const follow = ({ guid, state, receivedBytes: received, totalBytes }: Progress) => {
        if (guid !== offer?.guid) return;
        onProgress?.({ received, total: totalBytes || null });
        if (state === 'completed') resolve({ path: join(folder, guid), offeredName: offer.suggestedFilename });
        if (state === 'canceled') reject(new Error('The download was interrupted.'));
      };
      const stop = () => reject(signal?.reason);
      browser.on('Browser.downloadWillBegin', take);
      browser.on('Browser.downloadProgress', follow);
      signal?.addEventListener('abort', stop);
      listening.signal.addEventListener('abort', () => {
        browser.off('Browser.downloadWillBegin', take);
        browser.off('Browser.downloadProgress', follow);
        signal?.removeEventListener('abort', stop);
      });
    });
    try {
      signal?.throwIfAborted();
      this.isAwaited = true;
      const behavior = 'allowAndName';
      await browser.send('Browser.setDownloadBehavior', { behavior, downloadPath: folder, eventsEnabled: true });
      // What begins it can fail when the file comes in place of a page.
      const hasBegun = begin().catch((error) => (offer ? undefined : Promise.reject(error)));
      return await Promise.race([file, hasBegun.then(() => file)]);
    } catch (error) {
      if (offer) inBackground(this.#giveUp(join(folder, offer.guid), offer.guid));
      throw error;
    } finally {
      this.isAwaited = false;
      listening.abort();
      inBackground(this.#awaitNone());
    }
  }

  /** A browser that was killed leaves what it had of the file. */
  async #giveUp(path: string, guid: string): Promise<void> {
    await this.#browser.send('Browser.cancelDownload', { guid }).catch(() => undefined);
    await Promise.all([path, `${path}.crdownload`].map((leftover) => rm(leftover, { force: true })));
  }

  /** Out of sight no file may arrive by itself. In a window, the browser saves what the user wants. */
  async #awaitNone(): Promise<void> {
    const behavior = this.#isShown ? 'default' : 'deny';
    await this.#browser.send('Browser.setDownloadBehavior', { behavior, eventsEnabled: true });
  }
}
