import { execFileSync } from 'node:child_process';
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

test('the window comes back with its user after the main process was killed, and nothing of the old one stays', async () => {
  application.process.kill('SIGKILL');
  await application.ended;
  application = await Application.start({ home: application.home });
  await application.logged('Renderer signaled ready');
  expect(processes().filter((line) => line.includes('--app='))).toHaveLength(1);
});

test('closing the window ends every process', async () => {
  const page = await application.page();
  await page.close({ runBeforeUnload: true });
  expect(await application.ended).toBe(0);
  await expect.poll(processes).toEqual([]);
});
