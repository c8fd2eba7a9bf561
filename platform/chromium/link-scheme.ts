import { execFile } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** By this name a Linux desktop knows which windows belong to the entry. */
export const WINDOW_CLASS = 'harbenlow';

const LAUNCH_SERVICES =
  '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister';

/**
 * Has the system start this application for every `<scheme>:` link, with the link as the command's last argument. On
 * Linux one that has an icon stands in the system's menu as well.
 */
export async function registerLinkScheme(scheme: string, command: string[], icon?: string): Promise<void> {
  if (process.platform === 'linux') await registerWithDesktopEntry(scheme, command, icon);
  if (process.platform === 'win32') await registerInRegistry(scheme, command);
  if (process.platform === 'darwin') await registerWithApplet(scheme, command);
}

async function registerWithDesktopEntry(scheme: string, command: string[], icon?: string): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const file = `${scheme}.desktop`;
  const entry = [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Harbenlow',
    // When the user has deleted the program, the entry counts no more.
    `TryExec=${command[0]?.replaceAll('\\', '\\\\')}`,
    `Exec=${command.map(quoteForEntry).join(' ')} %u`,
    ...(icon ? [`Icon=${icon.replaceAll('\\', '\\\\')}`, 'Categories=AudioVideo;Audio;'] : ['NoDisplay=true']),
    `StartupWMClass=${WINDOW_CLASS}`,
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

/** macOS hands links to application bundles only. This small one starts us with the link and ends. */
async function registerWithApplet(scheme: string, command: string[]): Promise<void> {
  const applet = join(homedir(), 'Library', 'Application Support', 'Harbenlow', 'Harbenlow Links.app');
  const start = command.map((part) => `'${part.replaceAll("'", "'\\''")}'`).join(' ');
  const script = `on open location theAddress
    do shell script ${JSON.stringify(start)} & " " & quoted form of theAddress & " > /dev/null 2>&1 &"
  end open location`;
  const info = join(applet, 'Contents', 'Info.plist');
  const types = JSON.stringify([{ CFBundleURLName: scheme, CFBundleURLSchemes: [scheme] }]);
  await run('osacompile', ['-o', applet, '-e', script]);
  await run('plutil', ['-replace', 'CFBundleURLTypes', '-json', types, info]);
  await run('plutil', ['-replace', 'LSUIElement', '-bool', 'true', info]);
  await run('codesign', ['--force', '--sign', '-', applet]);
  await run(LAUNCH_SERVICES, ['-f', applet]);
}

/** Quotes only what the entry's format wants quoted: `xdg-open` knows no quotes where no desktop is running. */
function quoteForEntry(part: string): string {
  const text = part.replaceAll('%', '%%');
  if (!/[\s"'\\><~|&;$*?#()`]/.test(part)) return text;
  return `"${text.replace(/[\\"`$]/g, '\\$&').replaceAll('\\', '\\\\')}"`;
}

function ignoreMissingTool(error: NodeJS.ErrnoException): void {
  if (error.code !== 'ENOENT') throw error;
}
