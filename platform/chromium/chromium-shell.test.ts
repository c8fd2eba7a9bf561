/*
 * Runs the shell against a real browser, with a temporary folder that holds the pages, the user
 * data and the record of opened addresses. One window is made before the tests and shared by them,
 * so a test has to leave it open, with its page loaded and no dialog in it. Many checks run a
 * script in the page and compare what it yields. The order counts: the crash test loads the page
 * again for those after it, and the last test ends the browser.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { builtFile } from '../../main/built-file';
import { createLocalServer, type PageServer } from '../../main/shell/page-server';
import { removeFolder } from '../../tests/folders';
import { type ConsoleLine, type DesktopShell, installDesktopShell, JsonList } from '../desktop-shell';
import { createChromiumShell } from './index';
import type { ChromiumWindow } from './window';

/** Where a picture of the page never comes from. */
const silent = createServer();
let folder: string;
let pages: PageServer;
let shell: DesktopShell;
let window: ChromiumWindow;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-shell-'));
  writeFileSync(join(folder, 'frame.html'), 'A frame');
  // Port 0 lets the system pick a free one, which can be read only once the server listens.
  await new Promise<void>((resolve) => silent.listen(0, '127.0.0.1', resolve));
  const picture = `http://127.0.0.1:${(silent.address() as AddressInfo).port}`;
  writeFileSync(
    join(folder, 'index.html'),
    `<title>Test</title><img src="${picture}"><iframe src="/frame.html"></iframe><script>console.log("up")</script>`,
  );
  // Stands in for the user's browser and writes down what it is asked to open. On a Mac, other words come first.
  const opener = join(folder, process.platform === 'darwin' ? 'open' : 'xdg-open');
  // The empty loop leaves the last argument in the variable, so "open -na App --args URL" records
  // just the URL. Appending keeps the earlier addresses, one to a line.
  writeFileSync(opener, `#!/bin/sh\nfor address; do :; done\necho "$address" >> ${folder}/opened\n`);
  chmodSync(opener, 0o755);
  // Standing first in the path, the folder's script is found before the system's own program of
  // that name.
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
  vi.stubEnv('HARBENLOW_WINDOW_DIALOGS', '1');

  pages = await createLocalServer();
  pages.pagesFolder = folder;
  const scripts = { bridgeScript: builtFile('bridge.js'), pageScript: builtFile('shell-page.js') };
  shell = createChromiumShell({ appName: 'Harbenlow', appVersion: '1.0.0', isPackaged: false, pages, ...scripts });
  installDesktopShell(shell);
  shell.process.userDataFolder = join(folder, 'data');
  mkdirSync(shell.process.userDataFolder);
  window = (await shell.windows.create({ width: 900, height: 600, show: false })) as ChromiumWindow;
  await window.load(pages.address);
});
// The folder goes last, because the server's pages and the user data lie in it. After a full run
// the window is closed already, so destroy() has to cope with that.
afterAll(async () => {
  await window.destroy();
  await pages.close();
  silent.close();
  await removeFolder(folder);
});

/**
 * No file exists until the first address is opened. The final line break yields an empty last
 * entry, which does not disturb a search in the list.
 */
const opened = () =>
  existsSync(join(folder, 'opened')) ? readFileSync(join(folder, 'opened'), 'utf8').split('\n') : [];

/**
 * Modifiers are the protocol's bits, where 2 is Ctrl. A raw key press carries no text, so nothing
 * is typed into a field.
 */
async function press(key: string, windowsVirtualKeyCode: number, modifiers = 0): Promise<void> {
  for (const type of ['rawKeyDown', 'keyUp'] as const) {
    await window.page.send('Input.dispatchKeyEvent', { type, key, windowsVirtualKeyCode, modifiers });
  }
}

/** The test's page says something when it is up. */
async function reload(): Promise<ConsoleLine> {
  // The listener comes before the reload, as the page may speak before reload() is done.
  const isUp = new Promise<ConsoleLine>((resolve) => window.once('console', resolve));
  await window.reload();
  return isUp;
}

describe('requests and events', () => {
  it('keep their values on both ways', async () => {
    let received: unknown[] = [];
    shell.messages.handle('echo', (_sender, ...args) => {
      received = args;
      return args;
    });
    // The page judges the answer itself and yields only a number and booleans, so the way back
    // from runScript cannot blur the result. Plain JSON would turn the date into a string and drop
    // the undefined field.
    const back = await window.runScript(`
      RendererBridge.ipc.invoke('echo', new Date(5), undefined, { genre: undefined, peak: -Infinity }).then(
        ([date, nothing, record]) => [date.getTime(), nothing === undefined, 'genre' in record, record.peak === -Infinity],
      )`);
    // The strict comparison matters: the looser one treats an undefined field like a missing one.
    expect(received).toStrictEqual([new Date(5), undefined, { genre: undefined, peak: Number.NEGATIVE_INFINITY }]);
    expect(back).toEqual([5, true, true, true]);
  });

  it('bring a failure to the page in its own words', async () => {
    shell.messages.handle('gated', () => {
      throw new Error('Not authenticated');
    });
    await expect(window.runScript("RendererBridge.ipc.invoke('gated')")).rejects.toThrow(/^Not authenticated$/);
    await expect(window.runScript("RendererBridge.ipc.invoke('nobody')")).rejects.toThrow('No handler');
  });

  it('pass ready-made JSON on, and arrive in their order', async () => {
    // The empty list in the middle must not leave a stray comma when the parts are joined. "Größe"
    // has 5 characters but 7 bytes, so a length counted in characters would fall short.
    const parts = ['[{"title":"Größe"}]', '[]', '[{"title":"Form"}]'].map((part) => Buffer.from(part));
    shell.messages.handle('ready-made', () => new JsonList(parts));
    // The closing 0 makes a plain number the script's result, instead of whatever the subscription
    // returns.
    await window.runScript("globalThis.heard = []; RendererBridge.ipc.on('navigate', (value) => heard.push(value)); 0");
    // Nothing waits for these five events, yet they must all have arrived, in order, once the
    // request below and the next script are answered.
    for (let step = 1; step <= 5; step++) window.send('navigate', step);
    expect(await window.runScript("RendererBridge.ipc.invoke('ready-made')")).toEqual([
      { title: 'Größe' },
      { title: 'Form' },
    ]);
    expect(await window.runScript('heard')).toEqual([1, 2, 3, 4, 5]);
  });

  it('reach our own page only, not a frame in it', async () => {
    // The frame comes from the same server, so the page's script can look into it. The two type
    // names are simply joined: "object" and "undefined".
    expect(await window.runScript('typeof RendererBridge + typeof frames[0].RendererBridge')).toBe('objectundefined');
    expect(await window.runScript('typeof frames[0].harbenlowPageServer')).toBe('undefined');
  });
});

describe('the window', () => {
  it('sends every other address to the user’s browser and stays', async () => {
    await window.runScript("location.href = 'https://elsewhere.example/a?b=1'; 0");
    await window.runScript("open('https://elsewhere.example/popup'); 0");
    await window.runScript(`
      const link = Object.assign(document.createElement('a'), { href: 'https://elsewhere.example/link', target: '_blank' });
      document.body.append(link); link.click()`);
    await vi.waitFor(() => {
      for (const path of ['a?b=1', 'popup', 'link']) expect(opened()).toContain(`https://elsewhere.example/${path}`);
    }, 20_000);
    expect(await window.runScript('location.href')).toBe(`${pages.address}/`);
  });

  it('lets the sign-in open beside it, without a way to the application', async () => {
    // The window is looked up by its address among the browser's targets, so nothing has to answer
    // there.
    const address = 'https://127.0.0.1:1/__/auth/handler?type=popup';
    await window.runScript(`globalThis.popup = open('${address}', 'sign-in', 'width=400,height=300'); 0`);
    await vi.waitFor(async () => {
      const { targetInfos } = await window.browser.send('Target.getTargets');
      expect(targetInfos.map(({ url }) => url)).toContain(address);
    }, 20_000);
    expect(opened()).not.toContain(address);
    expect(await window.runScript('popup.close(), popup.closed')).toBe(true);
  });

  it('comes into sight with the same page', async () => {
    if (process.platform === 'linux' && !process.env.DISPLAY) return;
    expect(window.isVisible).toBe(false);
    await window.show();
    expect(window.isVisible).toBe(true);
    expect(await window.runScript('typeof RendererBridge')).toBe('object');
    expect(window.isDestroyed).toBe(false);
  });

  it('keeps open when a listener refuses, and asks nobody about a reload', async () => {
    // Refusing keeps the shared window open. The count stays at 1 after the reload, which shows
    // that only the closing asked.
    const asked = vi.fn((request: { refuse(): void }) => request.refuse());
    const stop = window.on('close', asked);
    await window.page.send('Page.close');
    await expect.poll(() => asked).toHaveBeenCalledTimes(1);
    // The page stands still until it has heard the refusal, which would else meet the reload.
    await window.runScript('0');
    const reloaded = new Promise((resolve) => window.once('navigate', resolve));
    await reload();
    expect(await reloaded).toBe(`${pages.address}/`);
    expect(asked).toHaveBeenCalledTimes(1);
    // Left in place, the listener would go on refusing on the window that later tests share.
    stop();
  });

  it('tells that its page has died, and loads it again', async () => {
    const gone = new Promise((resolve) => window.once('page-gone', resolve));
    // The command may fail because it kills the page that should answer it. The event is what
    // counts.
    window.page.send('Page.crash').catch(() => undefined);
    expect(await gone).toMatchObject({ reason: 'crashed' });
    expect(await reload()).toMatchObject({ level: 'info', text: 'up' });
  });
});

it('opens a hidden page that has nothing but what it is sent and offered, and tells when it dies', async () => {
  const files = join(folder, 'hidden');
  mkdirSync(files);
  writeFileSync(join(files, 'index.html'), '<title>Hidden</title><script src="work.js"></script>');
  writeFileSync(join(files, 'bridge.js'), 'globalThis.tell = (message) => tellShell(JSON.stringify({ message }))');
  writeFileSync(
    join(files, 'work.js'),
    `globalThis.hearShell = async ([channel, address]) => {
       const read = async (url) => (await fetch(url)).text();
       tell([channel, [await read(address), await read(address), typeof RendererBridge, localStorage.length]]);
     };`,
  );
  // Gives the application's own storage an entry, so that the 0 expected from the hidden page
  // shows a separate storage.
  await window.runScript("localStorage.setItem('mine', 1)");
  const told = vi.fn();
  const gone = vi.fn();
  const page = await shell.windows.openHiddenPage({ folder: files, onMessage: told, onGone: gone });
  page.send(
    'read',
    page.offer(() => new Response('once')),
  );
  // The first fetch gets the offered text and the second "Not Found", as an offer serves one
  // request. The other two values show that there is no bridge and an empty storage.
  await expect.poll(() => told).toHaveBeenCalledWith('read', ['once', 'Not Found', 'undefined', 0]);

  const { targetInfos } = await window.browser.send('Target.getTargets');
  // The hidden page is known here only by its title, and is found through the browser connection
  // of the visible window.
  const target = targetInfos.find(({ title }) => title === 'Hidden');
  if (!target) throw new Error('The browser knows no such page');
  const session = await window.browser.createSession(target);
  session.send('Page.crash').catch(() => undefined);
  await expect.poll(() => gone).toHaveBeenCalledExactlyOnceWith(true);
  await page.close();
});

describe('what the shell draws', () => {
  // Sets the field without an input event, so the dialog has to read it when a button is pressed.
  // Stringifying turns line breaks and quotes into a valid script literal.
  const type = (text: string) =>
    window.runScript(`document.querySelector('dialog :is(input, textarea)').value = ${JSON.stringify(text)}`);
  const click = (label: string) =>
    window.runScript(
      `[...document.querySelectorAll('dialog button')].find((b) => b.textContent === '${label}').click()`,
    );
  // An empty text means that no dialog is open.
  const dialogText = () => window.runScript("document.querySelector('dialog')?.innerText ?? ''");

  it('asks for folders until each of them exists, and takes the one that is open when none is chosen', async () => {
    mkdirSync(join(folder, 'Music', 'House'), { recursive: true });
    const options = { title: 'Select Folders', buttonLabel: 'Add', multiple: true };
    const answer = shell.dialogs.chooseFolders(options, window);
    await expect.poll(dialogText).toContain('Select Folders');
    await type(`${folder}/Music\n${folder}/Gone`);
    await click('Add');
    await expect.poll(dialogText).toContain(`does not exist: ${folder}/Gone`);
    // Each line is one path, and quotes around a path are taken off.
    await type(`${folder}/Music\n"${folder}/Music/House"`);
    await click('Add');
    expect(await answer).toEqual([`${folder}/Music`, `${folder}/Music/House`]);
    expect(await dialogText()).toBe('');
    const next = shell.dialogs.chooseFolders({ ...options, defaultPath: `${folder}/Music` }, window);
    await expect.poll(dialogText).toContain('House');
    await click('Add');
    expect(await next).toEqual([`${folder}/Music`]);
  });

  it('replaces a file only when told twice', async () => {
    writeFileSync(join(folder, 'set.m3u'), '');
    const filters = [{ name: 'Playlist', extensions: ['m3u'] }];
    const answer = shell.dialogs.chooseSavePath({ defaultPath: join(folder, 'set.m3u'), filters }, window);
    await expect.poll(dialogText).toContain('Save As');
    // The file exists, so the first press only brings the warning and the second one gives the
    // answer.
    await click('Save');
    await expect.poll(dialogText).toContain('exists already');
    await click('Save');
    expect(await answer).toBe(join(folder, 'set.m3u'));

    // The name "set" gets the filter's ending, but set.m3u exists from above and the user was not
    // asked about it, so the number 2 is added.
    const withoutEnding = shell.dialogs.chooseSavePath({ defaultPath: join(folder, 'set'), filters }, window);
    await expect.poll(dialogText).toContain('Save As');
    await click('Save');
    expect(await withoutEnding).toBe(join(folder, 'set (2).m3u'));
  });

  it('answers a message with the button, or with the one for giving up', async () => {
    const box = { type: 'question', title: 'Sure?', message: 'Really?', buttons: ['Yes', 'No', 'Later'] } as const;
    // Escape must yield 1, the place of "No", while "Later" yields its own place, 2.
    const ask = () => shell.dialogs.showMessage({ ...box, buttons: [...box.buttons], cancelButton: 1 }, window);
    const first = ask();
    await expect.poll(dialogText).toContain('Really?');
    await click('Later');
    expect(await first).toBe(2);
    const second = ask();
    await expect.poll(dialogText).toContain('Really?');
    await press('Escape', 27);
    expect(await second).toBe(1);
  });

  it('acts on the shortcuts of the menu', async () => {
    const openSettings = vi.fn();
    const item = { type: 'item', label: 'Settings', shortcut: 'Ctrl+,', click: openSettings } as const;
    shell.setApplicationMenu([{ type: 'submenu', label: 'File', items: [item] }]);
    // The key is pressed again until the menu has taken effect, so the click may come more than
    // once and its count is not checked.
    await vi.waitFor(async () => {
      await press(',', 188, 2);
      expect(openSettings).toHaveBeenCalled();
    }, 20_000);
  });
});

it('closes the window also while its browser ends, as when the user logs out', async () => {
  // Not awaited, so that close() runs while the browser is going down. No test that needs the
  // window can follow.
  window.browser.send('Browser.crash').catch(() => undefined);
  await window.close();
  expect(window.isDestroyed).toBe(true);
});
