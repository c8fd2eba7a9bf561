import { execFile } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** Has the system start this application for every `<scheme>:` link, with the link as the command's last argument. */
export async function registerLinkScheme(scheme: string, command: string[]): Promise<void> {
  if (process.platform === 'linux') await registerWithDesktopEntry(scheme, command);
  if (process.platform === 'win32') await registerInRegistry(scheme, command);
}

async function registerWithDesktopEntry(scheme: string, command: string[]): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const file = `${scheme}.desktop`;
  const entry = [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Harbenlow',
    `Exec=${command.map(quoteForEntry).join(' ')} %u`,
    'NoDisplay=true',
    `MimeType=x-scheme-handler/${scheme};`,
  ];
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, file), `${entry.join('\n')}\n`);
  await run('xdg-mime', ['default', file, `x-scheme-handler/${scheme}`]).catch(ignoreMissingTool);
}

async function registerInRegistry(scheme: string, command: string[]): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const open = [...command, '%1'].map((part) => `"${part}"`).join(' ');
  await run('reg', ['add', key, '/ve', '/d', `URL:${scheme}`, '/f']);
  await run('reg', ['add', key, '/v', 'URL Protocol', '/d', '', '/f']);
  await run('reg', ['add', `${key}\\shell\\open\\command`, '/ve', '/d', open, '/f']);
}

/** Inside quotes the entry's format gives a meaning to these characters, and to every percent sign. */
function quoteForEntry(part: string): string {
  return `"${part
    .replace(/[\\"`$]/g, '\\$&')
    .replaceAll('\\', '\\\\')
    .replaceAll('%', '%%')}"`;
}

function ignoreMissingTool(error: NodeJS.ErrnoException): void {
  if (error.code !== 'ENOENT') throw error;
}
