/**
 * Uses the application at random for as long as it is told, and looks after each step whether all is well:
 *
 *     node tools/run.mjs tools/random-use/main.ts --minutes 60 --seed 1
 *
 * The songs are made first, which takes a while: `--music` names a folder of songs to copy instead.
 *
 * With `--drive`, one of the folders is on a drive that is pulled now and then. That takes the right to mount, and a
 * view of the mounts that no other program shares: `unshare --mount node tools/run.mjs …`.
 *
 * Every song that ever went in must still be on the disk, its sound byte for byte, and no half one beside it. The
 * application must know each choice, wish and rule as the user told it last, and its log must hold no error. After an edit
 * of tags, the files must say what the library and its log say, and all other tags what they said before. Now and then all
 * is scanned, and then the library must name exactly the files that are there.
 *
 * The memory of the processes stands beside: after such a step, without what was waiting to be thrown away.
 */
import { cpSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { makeUserFolder, removeFolder } from '../../tests/folders';
import { PoolSite } from '../../tests/pool-site/pool-site';
import { makeSampleAudio } from '../../tests/sample-audio';
import { describeMemory, memoryNow } from '../process-memory';
import { Chance } from '../sample-library/chance';
import { makeLibraries } from '../sample-library/make-sample';
import { makeNewMusic } from '../sample-library/new-music';
import { ACTS } from './acts';
import { compareLibrary } from './compare-library';
import { Drive } from './drive';
import { LogWatch } from './log';
import { User } from './user';

const STEPS_BETWEEN_COMPARISONS = 25;

const { values } = parseArgs({
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: '1' },
    music: { type: 'string' },
    drive: { type: 'boolean' },
  },
});
const end = Date.now() + Number(values.minutes) * 60_000;
const seed = Number(values.seed);
const home = makeUserFolder();
mkdirSync(join(home, 'data'));
if (values.music) cpSync(values.music, join(home, 'Music', 'New Music'), { recursive: true });
else await makeNewMusic(join(home, 'Music', 'New Music'), seed);
makeLibraries({ home, tracks: 150, seed });
const pools = await PoolSite.start();
pools.isOpenToAll = true;
const user = new User(home, new Chance(seed), pools);
if (values.drive) {
  user.drive = new Drive();
  user.drive.fill(join(home, 'Music', 'New Music', 'MP3'));
}
await user.songs.add(...(await user.files()));
const sample = join(home, 'sample.mp3');
// As every song of the tests' pools.
await makeSampleAudio(sample, { seconds: 2 });
await user.songs.expect(sample);
await user.start();

let faults = 0;
let log = new LogWatch();
for (let step = 1; Date.now() < end; step++) {
  const { application } = user;
  const act = user.chance.weighted(ACTS);
  const complaints: string[] = [];
  await act.perform(user).catch((error) => complaints.push(`The step failed: ${error}`));
  complaints.push(...user.faults.splice(0), ...log.errors(application.log));
  if (user.application !== application) log = new LogWatch();
  if (step % STEPS_BETWEEN_COMPARISONS === 0) {
    complaints.push(...(await compareLibrary(user)));
    await user.tidyMemory();
  }
  complaints.push(...(user.drive?.astray.splice(0) ?? []).map((path) => `Written where the drive had been: ${path}`));
  const files = await user.files();
  complaints.push(...(await user.songs.missing(files)).map((path) => `LOST: ${path}`));
  complaints.push(...(await user.songs.strangers(files)).map((path) => `No song that ever went in: ${path}`));
  complaints.push(...(await user.told.missing(user)).map((fault) => `Not as the user said: ${fault}`));

  const memory = memoryNow(user.application.process.pid ?? 0);
  console.log(`${step}. ${act.name} (${user.songs.count} songs; ${describeMemory(memory)})`);
  for (const complaint of complaints) console.log(`   ${complaint}`);
  faults += complaints.length;
}

console.log(`\n${faults} faults. Warnings since the last start:\n${log.summary().join('\n')}`);
await user.application.stop();
await pools.stop();
user.drive?.remove();
if (faults === 0) await removeFolder(home);
else console.log(`All files are still there: ${home}`);
process.exit(faults === 0 ? 0 : 1);
