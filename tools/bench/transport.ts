import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { builtFile } from '../../main/built-file';
import { createLocalServer } from '../../main/shell/page-server';
import { createChromiumShell } from '../../platform/chromium';
import { installDesktopShell, JsonBytes } from '../../platform/desktop-shell';
import type { Figure, Row } from './row';
import { timeHere } from './timing';

const ANSWER_BYTES = 30_000_000;

export const transport: Row[] = [
  { work: 'Carry an answer of 30 MB to the window', limit: { timesBare: 1.5 }, measure: carryAnswer },
];

/** The benchmark is the main process here, and answers one request. */
async function carryAnswer(): Promise<Figure> {
  const folder = mkdtempSync(join(tmpdir(), 'harbenlow-transport-'));
  const answer = Buffer.from(JSON.stringify(recordsOf(ANSWER_BYTES)));
  writeFileSync(join(folder, 'index.html'), '<title>Transport</title>');
  writeFileSync(join(folder, 'answer.json'), answer);
  const pages = await createLocalServer();
  pages.pagesFolder = folder;
  const scripts = { bridgeScript: builtFile('bridge.js'), pageScript: builtFile('shell-page.js') };
  const shell = createChromiumShell({ appName: 'Transport', appVersion: '1', isPackaged: false, pages, ...scripts });
  installDesktopShell(shell);
  shell.process.userDataFolder = join(folder, 'data');
  mkdirSync(shell.process.userDataFolder);
  shell.messages.handle('track:getAll', () => new JsonBytes(answer));

  const window = await shell.windows.create({ width: 900, height: 600 });
  await window.load(pages.address);
  const timeInPage = async (work: string) => Number(await window.runScript(medianScript(work)));
  const bare = await timeInPage("fetch('/answer.json').then((response) => response.text()).then(JSON.parse)");
  let milliseconds = 0;
  const { longestHold } = await timeHere(async () => {
    milliseconds = await timeInPage("RendererBridge.ipc.invoke('track:getAll', {})");
  });
  await window.destroy();
  await pages.close();
  rmSync(folder, { recursive: true, maxRetries: 5 });
  return { milliseconds, bare, longestHold };
}

function recordsOf(bytes: number): object[] {
  const record = { filePath: '/home/dj/Music/Ångström - Noć.mp3', title: 'Noć', artist: ['Ångström'], bpm: 124 };
  return Array.from({ length: bytes / Buffer.byteLength(JSON.stringify(record)) }, () => record);
}

function medianScript(work: string): string {
  return `(async () => {
    const times = [];
    for (let run = 0; run < 7; run++) {
      const begin = performance.now();
      await ${work};
      times.push(performance.now() - begin);
    }
    return times.sort((one, other) => one - other)[3];
  })()`;
}
