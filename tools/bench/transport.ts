/*
 * Compares two ways of bringing the same 30 MB of records into a window: through the bridge from
 * the main process, and by `fetch` from the local page server. Both are timed by a script within
 * the page. Meanwhile `timeHere` watches this process's event loop for the bridge's part.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { builtFile } from '../../main/built-file';
import { createLocalServer } from '../../main/shell/page-server';
import { createChromiumShell } from '../../platform/chromium';
import { installDesktopShell, JsonList } from '../../platform/desktop-shell';
import { removeFolder } from '../../tests/folders';
import type { Figure, Row } from './row';
import { timeHere } from './timing';

const PARTS = 10;
const PART_BYTES = 3_000_000;

export const transport: Row[] = [
  { work: 'Carry an answer of 30 MB to the window', limit: { timesBare: 1.5 }, measure: carryAnswer },
];

/** The benchmark is the main process here, and answers one request. */
async function carryAnswer(): Promise<Figure> {
  const folder = mkdtempSync(join(tmpdir(), 'harbenlow-transport-'));
  const records = recordsOf(PART_BYTES);
  // Turned into bytes beforehand, so the handler only hands out the finished parts.
  const part = Buffer.from(JSON.stringify(records));
  writeFileSync(join(folder, 'index.html'), '<title>Transport</title>');
  writeFileSync(join(folder, 'answer.json'), JSON.stringify(Array.from({ length: PARTS }, () => records).flat()));
  const pages = await createLocalServer();
  pages.pagesFolder = folder;
  const scripts = { bridgeScript: builtFile('bridge.js'), pageScript: builtFile('shell-page.js') };
  const shell = createChromiumShell({ appName: 'Transport', appVersion: '1', isPackaged: false, pages, ...scripts });
  installDesktopShell(shell);
  // Within the temporary folder, so it disappears with it at the end.
  shell.process.userDataFolder = join(folder, 'data');
  mkdirSync(shell.process.userDataFolder);
  // Has to be in place before the page asks.
  shell.messages.handle('track:getAll', () => new JsonList(Array.from({ length: PARTS }, () => part)));

  const window = await shell.windows.create({ width: 900, height: 600 });
  await window.load(pages.address);
  const timeInPage = async (work: string) => Number(await window.runScript(medianScript(work)));
  const bare = await timeInPage("fetch('/answer.json').then((response) => response.text()).then(JSON.parse)");
  // Set from within, because the time that `timeHere` returns covers all seven runs together, not
  // their median.
  let milliseconds = 0;
  const { longestHold } = await timeHere(async () => {
    milliseconds = await timeInPage("RendererBridge.ipc.invoke('track:getAll', {})");
  });
  // The window goes before its server, and the folder that both use goes last.
  await window.destroy();
  await pages.close();
  await removeFolder(folder);
  return { milliseconds, bare, longestHold };
}

/**
 * Counts bytes, not characters, as `Å`, `ö` and `ć` take two each. A record has 100 bytes, so
 * 3,000,000 give 30,000 records; commas and brackets come on top.
 */
function recordsOf(bytes: number): object[] {
  const record = { filePath: '/home/dj/Music/Ångström - Noć.mp3', title: 'Noć', artist: ['Ångström'], bpm: 124 };
  return Array.from({ length: bytes / Buffer.byteLength(JSON.stringify(record)) }, () => record);
}

/**
 * `work` is pasted behind `await`, so it must be a single expression. Index 3 is the middle of
 * seven sorted times.
 */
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
