// `npm start`: installs what is missing, builds what changed and opens the application.
import { installPackages, installPrograms, toRun } from './set-up.mjs';

installPackages();
installPrograms(toRun);
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();
const { openApplication } = await import('./open-application.mjs');
const application = await openApplication(process.argv.slice(2));
application.on('exit', (code) => process.exit(code ?? 1));
