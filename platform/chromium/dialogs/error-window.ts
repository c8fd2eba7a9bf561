/*
 * Shows an error as a small HTML page in a browser window of its own, and falls back on common
 * desktop programs when that fails. The page is written to a fresh temporary folder first, because
 * both the browser and one of the fallbacks open it from there.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { findBrowser } from '../find-browser';

const run = promisify(execFile);

/** Tells of a failure before any window is open, where the system has no dialogs: by whatever can show a text. */
export async function tellWithoutWindow(title: string, message: string): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'harbenlow-error-'));
  const page = join(folder, 'error.html');
  await writeFile(page, describe(title, message));
  try {
    // Waits until the browser ends, and only then may the folder go. The profile inside that
    // folder matters for this: with a profile already in use, the browser would pass the page to
    // the running instance and return at once. A missing browser makes findBrowser throw, which
    // leads to the fallback too.
    await run(findBrowser(), [
      `--app=${pathToFileURL(page).href}`,
      `--user-data-dir=${join(folder, 'browser')}`,
      '--window-size=640,360',
      '--no-first-run',
      '--no-default-browser-check',
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ]);
    await rm(folder, { recursive: true, force: true });
  } catch {
    // The browser is missing, which may be what there is to tell, or cannot open a window.
    await tellWithOtherPrograms(title, message, page);
  }
}

async function tellWithOtherPrograms(title: string, message: string, page: string): Promise<void> {
  const programs = [
    ['xmessage', '-center', `${title}\n\n${message}`],
    ['xdg-open', page],
    ['notify-send', '--urgency=critical', title, message],
  ] as const;
  // Tried in order until one ends with code 0. If none does, the function still returns normally.
  for (const [program, ...args] of programs) {
    const isTold = await run(program, args).then(
      () => true,
      () => false,
    );
    if (isTold) return;
  }
}

function describe(title: string, message: string): string {
  // The ampersand has to go first: "<" becomes "&lt;", which the other order would turn into
  // "&amp;lt;".
  const inPage = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  return `<!doctype html>
<meta charset="utf-8">
<title>${inPage(title)}</title>
<style>
  body { margin: 0; padding: 32px; background: #121212; color: #dedede; font: 15px/1.5 system-ui, sans-serif; }
  h1 { margin: 0 0 16px; font-size: 20px; font-weight: 600; }
  p { margin: 0 0 24px; white-space: pre-wrap; overflow-wrap: anywhere; }
  button { padding: 6px 20px; border: 0; border-radius: 4px; background: #1668dc; color: white; font: inherit; }
</style>
<h1>${inPage(title)}</h1>
<p role="alert">${inPage(message)}</p>
<button autofocus onclick="close()">OK</button>
`;
}
