/*
 * Plays a site and its browser with plain event emitters, and hands the addresses that frames
 * still wait for to a download, which has to pass over them and take the next file.
 */
import { EventEmitter } from 'node:events';
import type { Connection } from 'puppeteer-core';
import { expect, it, vi } from 'vitest';
import type { Site, SiteRequest } from '../../shell-sites';
import { AwaitedFrames } from './awaited-frames';
import { SiteDownloads } from './site-downloads';

it('passes over a file that a frame has asked for before the click', async () => {
  const site = new EventEmitter();
  const frames = new AwaitedFrames(site as unknown as Site);
  const view = {};
  const ask = (url: string, isPage: boolean) => {
    const request = { view, isPage, kind: 'document', url } as SiteRequest;
    site.emit('request', request);
    return request;
  };
  const page = { status: 200, headers: { 'content-type': 'text/html' } };
  ask('/banner', false);
  // This page is text with status 200, so it replaces the last one, and /banner is no longer
  // awaited.
  site.emit('answer', ask('/songs', true), page);
  ask('/second', false);
  // An attachment leaves the old page in place, so /second stays awaited.
  site.emit('answer', ask('/first', true), { status: 200, headers: { 'content-disposition': 'attachment' } });
  expect(frames.addresses).toEqual(['/second']);

  const browser = Object.assign(new EventEmitter(), { send: vi.fn(async () => ({})) });
  const downloads = new SiteDownloads(browser as unknown as Connection, false, () => undefined);
  // Both files come while begin runs, which works because take listens before it calls begin. The
  // first is cancelled as asked for earlier, the second becomes the offer.
  const begin = async () => {
    for (const url of ['/second', '/chosen']) {
      browser.emit('Browser.downloadWillBegin', { guid: url.slice(1), url, suggestedFilename: `${url}.mp3` });
      browser.emit('Browser.downloadProgress', { guid: url.slice(1), state: 'completed' });
    }
  };
  const file = await downloads.take(begin, { folder: '' }, frames.addresses);
  // The file is saved under its guid, and the suggested name is only passed on.
  expect(file).toEqual({ path: 'chosen', offeredName: '/chosen.mp3' });
  expect(browser.send).toHaveBeenCalledWith('Browser.cancelDownload', { guid: 'second' });
});
