// Windows shows the console of such a program in the taskbar, and whoever closes it ends the application. So this one, which
// ends at once, starts the application with a hidden console, which all programs that it starts share.
const { spawn } = require('node:child_process');
const { join } = require('node:path');

const environment = {
  ...process.env,
  HARBENLOW_NODE: process.execPath,
  HARBENLOW_ENTRY: join(__dirname, 'dist', 'main', 'entry.js'),
  // Not in the command below, which an address from another program could end to begin one of its own.
  HARBENLOW_ARGUMENTS: JSON.stringify(process.argv.slice(2)),
};
const start = '"start "" /b "%HARBENLOW_NODE%" --max-old-space-size=4096 "%HARBENLOW_ENTRY%""';
spawn(process.env.ComSpec ?? 'cmd.exe', ['/d', '/s', '/c', start], {
  env: environment,
  stdio: 'ignore',
  windowsHide: true,
  windowsVerbatimArguments: true,
});
