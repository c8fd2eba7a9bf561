// `npm start`: installs what is missing, builds what changed and opens the application.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { installPackages, installPrograms, root, toRun, withDisplay } from './set-up.mjs';

installPackages();
installPrograms(toRun);
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();

const [command, ...args] = withDisplay([process.execPath, join(root, 'dist', 'main', 'entry.js')]);
const application = spawn(command, [...args, ...process.argv.slice(2)], { stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal));
application.on('exit', (code, signal) => process.exit(signal ? 1 : code));
