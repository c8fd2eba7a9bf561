// Screens that nobody sees, for Linux.
import { spawn } from 'node:child_process';

/** Gives this process and those it starts a display when there is none. */
export async function ensureDisplay() {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  const name = await openVirtualDisplay();
  // Whoever needs a display says itself that there is none.
  if (!name) return;
  console.log('No display found: windows open on a virtual one.');
  process.env.DISPLAY = name;
}

/**
 * The shell reads until its input closes: with the process that opened the display, however that one ends. By itself the
 * display would start afresh whenever its last window goes, and drop a browser that connects at that moment.
 */
const SERVER = 'Xvfb -displayfd 3 -screen 0 1440x900x24 -nolisten tcp -noreset & exec 3>&-; read -r end; kill $!';

/** Opens a display and yields its name; none where that cannot be done. It goes with this process. */
export async function openVirtualDisplay() {
  const server = spawn('sh', ['-c', SERVER], {
    stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
    // An interruption from the terminal is for the application, which still needs its display to end well.
    detached: true,
  });
  const [, , , answer] = server.stdio;
  const name = await new Promise((resolve) => {
    answer.once('data', (number) => resolve(`:${String(number).trim()}`));
    answer.once('end', () => resolve(undefined));
  });
  for (const handle of [server, server.stdin, answer]) handle.unref();
  return name;
}
