import { execFile, spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { findBrowser } from './find-browser';

type Command = [program: string, ...args: string[]];

const OPEN: Partial<Record<NodeJS.Platform, (target: string) => Command | Promise<Command>>> = {
  darwin: openOnMac,
  win32: (target) => ['rundll32', 'url.dll,FileProtocolHandler', target],
};

export async function openExternal(url: string): Promise<void> {
  await start(await (OPEN[process.platform] ?? openOnLinux)(url));
}

export async function showInFileManager(path: string): Promise<void> {
  if (process.platform === 'darwin') await start(['open', '-R', path]);
  // The file manager reads quotes in a way of its own.
  else if (process.platform === 'win32') await start(['explorer', `/select,"${path}"`], { isVerbatim: true });
  else await showOnLinux(path);
}

/**
 * Where the window's engine is also the user's own browser, macOS would hand an address to the window. Started anew, that
 * browser finds the user's own windows.
 */
async function openOnMac(url: string): Promise<Command> {
  const isMine = /^https?:/.test(url) && (await findUsersBrowser()) === ownBrowser();
  return isMine ? openInOwnBrowser(url) : ['open', url];
}

const openInOwnBrowser = (url: string): Command => ['open', '-na', ownBrowser(), '--args', url];
const ownBrowser = () => findBrowser().replace(/(?<=\.app)\/.*/, '');

/** For an address that macOS has handed to a window of ours. */
export async function openElsewhere(url: string): Promise<void> {
  await start(openInOwnBrowser(url));
}

/** The application that opens web addresses. Where that cannot be found out, it may be ours. */
async function findUsersBrowser(): Promise<string> {
  const script = `ObjC.import("AppKit");
    $.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL($.NSURL.URLWithString("https://example.com")).path.js`;
  const answer = promisify(execFile)('osascript', ['-l', 'JavaScript', '-e', script]);
  return answer.then(
    ({ stdout }) => stdout.trim(),
    () => ownBrowser(),
  );
}

function openOnLinux(target: string): Command {
  return ['xdg-open', target];
}

/** File managers that know the common interface mark the file; elsewhere its folder opens. */
async function showOnLinux(path: string): Promise<void> {
  const items = `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`;
  const bus = ['--session', '--print-reply', '--dest=org.freedesktop.FileManager1', '/org/freedesktop/FileManager1'];
  try {
    await start(['dbus-send', ...bus, 'org.freedesktop.FileManager1.ShowItems', items, 'string:']);
  } catch {
    await start(openOnLinux(dirname(path)));
  }
}

/** Resolves when the program took the wish: it ended well, or it is itself what the user now sees. */
function start([program, ...args]: Command, { isVerbatim = false } = {}): Promise<void> {
  return new Promise((resolve, reject) => {
    const options = { stdio: 'ignore', detached: true, windowsVerbatimArguments: isVerbatim } as const;
    const child = spawn(program, args, options);
    const settled = setTimeout(resolve, 3000);
    child.once('error', (error) => {
      clearTimeout(settled);
      reject(error);
    });
    child.once('exit', (code) => {
      clearTimeout(settled);
      // The Windows file manager reports 1 when all went well.
      if (code === 0 || program === 'explorer') resolve();
      else reject(new Error(`${program} ended with code ${code}.`));
    });
    child.unref();
  });
}
