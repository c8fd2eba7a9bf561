// `npm test`: the set-up of `npm start`, then every check that a change must pass.
import { installPackages, installPrograms, run, toTest } from './set-up.mjs';

installPackages();
installPrograms(toTest);
run('npx', ['tsc']);
run('node', ['tools/doors.mjs']);
run('npx', ['biome', 'ci', '--error-on-warnings']);
run('npx', ['vitest', 'run', ...process.argv.slice(2)]);
