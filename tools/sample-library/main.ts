/**
 * Makes a DJ's library to work with, the same for the same seed:
 *
 *     node tools/run.mjs tools/sample-library/main.ts --tracks 100000 --into dist/sample
 *
 * `--into` becomes a home of its own for the application. It starts there with the command that this tool prints; the
 * first start asks for an account, any address and password will do. The folder holds
 *
 * - `data/`: the library of `--tracks` rows, with cue points, loops, crates, plays, duplicates and tag
 *   suggestions. Without `--tracks` there is none, as on a first start.
 * - the libraries of the DJ programs, each where it would be: `_Serato_`, VirtualDJ's folder, and two of djay Pro. All
 *   know the whole collection with its cue points, loops and colours. `--crates` and `--plays` say how many there are.
 * - `Music/Collection`, `Music/Downloads`: the tracks' files. They are stand-ins: their tags are whole, their sound is
 *   a moment of silence.
 * - `Music/New Music`: some three hundred real songs in all formats, which no library holds yet. Add the folder in the
 *   application to see a scan, and play these.
 */
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { makeSample } from './make-sample';

const { values } = parseArgs({
  options: {
    tracks: { type: 'string', default: '0' },
    into: { type: 'string', default: 'dist/sample' },
    seed: { type: 'string', default: '1' },
    crates: { type: 'string' },
    plays: { type: 'string' },
  },
});
const home = resolve(values.into);
if (existsSync(home)) throw new Error(`${home} exists already: remove it or choose another folder with --into.`);
const numberOf = (value: string | undefined) => (value === undefined ? undefined : Number(value));
await makeSample({
  home,
  tracks: Number(values.tracks),
  seed: Number(values.seed),
  crates: numberOf(values.crates),
  plays: numberOf(values.plays),
});
console.log(`Start the application on it:\nHOME='${home}' HARBENLOW_USER_DATA='${join(home, 'data')}' npm start`);
