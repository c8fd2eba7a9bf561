import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

type Command = [program: string, ...args: string[]];

const OPEN: Partial<Record<NodeJS.Platform, (target: string) => Command>> = {
  darwin: (target) => ['open', target],
  win32: (target) => ['rundll32', 'url.dll,FileProtocolHandler', target],
};

export async function openExternal(url: string): Promise<void> {
  await start((OPEN[process.platform] ?? openOnLinux)(url));
}

export async function showInFileManager(path: string): Promise<void> {
  if (process.platform === 'darwin') await start(['open', '-R', path]);
  else if (process.platform === 'win32') await start(['explorer', `/select,${path}`]);
  else await showOnLinux(path);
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
function start([program, ...args]: Command): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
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
