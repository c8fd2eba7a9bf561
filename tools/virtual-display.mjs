// A screen that nobody sees, for a Linux machine without one.
import { spawn } from 'node:child_process';

/** Gives this process and those it starts a display when there is none. It goes with this process. */
export async function openVirtualDisplay() {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return false;
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1440x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    // An interruption from the terminal is for the application, which still needs its display to end well.
    detached: true,
  });
  const number = await new Promise((resolve) => {
    server.once('error', () => resolve(undefined));
    server.stdio[3].once('data', (data) => resolve(String(data).trim()));
  });
  // Whoever needs a display says itself that there is none.
  if (!number) return false;
  process.env.DISPLAY = `:${number}`;
  process.once('exit', () => server.kill());
  server.unref();
  server.stdio[3].unref();
  return true;
}
