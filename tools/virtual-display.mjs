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

/** Opens a display and yields its name; none where that cannot be done. It goes with this process. */
export async function openVirtualDisplay() {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1440x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    // An interruption from the terminal is for the application, which still needs its display to end well.
    detached: true,
  });
  const name = await new Promise((resolve) => {
    server.once('error', () => resolve(undefined));
    server.stdio[3].once('data', (number) => resolve(`:${String(number).trim()}`));
  });
  process.once('exit', () => server.kill());
  server.unref();
  server.stdio[3].unref();
  return name;
}
