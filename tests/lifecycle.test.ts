import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';

let application: Application;

beforeAll(async () => {
  application = await Application.start();
});

afterAll(() => application.stop());

/** Every process that belongs to this application: its browser's name its folder in their arguments. */
function processes(): string[] {
  const all = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' });
  return all.split('\n').filter((line) => line.includes(application.home));
}

test('a second start hands its link to the running application and ends', async () => {
  const page = await application.signUp();
  const second = await Application.launch({
    home: application.home,
    args: ['harbenlow://playlist/some-dj/summer-mix'],
  });
  expect(await second.ended).toBe(0);
  await page.waitForFunction(() => location.pathname === '/shared-playlist/some-dj/summer-mix');
});

test('a start that the user breaks off ends without a complaint', async () => {
  const start = await Application.launch();
  await start.logged('ServiceManager initialized');
  start.process.kill();
  expect(await start.ended).toBe(0);
});

test('a page that dies comes back, the second time after a word to the user, and its death is on record', async () => {
  const page = await application.page();
  const session = await page.createCDPSession();
  for (const isRelapse of [false, true]) {
    application.log = '';
    void session.send('Page.crash').catch(() => undefined);
    await application.logged('[RENDERER] render-process-gone');
    if (isRelapse) await page.locator('dialog button').click();
    await application.logged('Renderer signaled ready');
  }
  const [report] = readdirSync(join(application.home, 'data', 'diagnostics'));
  expect(report).toMatch(/^rendererCrash-/);
});

test('a killed application comes back with its user, its window where it was, and nothing left of the old one', async () => {
  const page = await application.page();
  // It fills the screen at first; this gives it a size of its own.
  await page.evaluate("RendererBridge.ipc.invoke('window:maximize')");
  const session = await page.createCDPSession();
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const bounds = { left: 60, top: 40, width: 1000, height: 700 };
  await session.send('Browser.setWindowBounds', { windowId, bounds });
  await application.logged('Window state saved: 1000x700 at (60, 40)');
  application.process.kill('SIGKILL');
  await application.ended;
  application = await Application.start({ home: application.home });
  await application.logged('Renderer signaled ready');
  expect(processes().filter((line) => line.includes('--app='))).toHaveLength(1);
  const place = '[screenX, screenY, outerWidth, outerHeight]';
  expect(await (await application.page()).evaluate(place)).toEqual([60, 40, 1000, 700]);
});

test('closing the window ends every process, also when the terminal was closed before', async () => {
  const page = await application.page();
  application.process.stdout?.destroy();
  application.process.stderr?.destroy();
  await page.close({ runBeforeUnload: true });
  expect(await application.ended).toBe(0);
  await expect.poll(processes).toEqual([]);
});
