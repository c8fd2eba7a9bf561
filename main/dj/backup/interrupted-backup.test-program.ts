/**
 * One process of the test "interrupted-backup": it does something to the backups of a Serato library in a home folder, and
 * dies on the way. Should it live on, it tells how many moments there were to die at.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { dieAtStep } from '../../../tests/die-at-step';
import { SeratoBackupService } from './serato-backup-service';

const [, , home = '', scenario = '', step = ''] = process.argv;
const backups = new SeratoBackupService(join(home, 'backups'), 2);
const crates = join(home, '_Serato_', 'Subcrates');
const fill = (text: string) => {
  mkdirSync(crates, { recursive: true });
  for (const name of ['House', 'Techno', 'Soul']) writeFileSync(join(crates, `${name}.crate`), `${text} ${name}`);
};

fill('old');
const first = await backups.createBackup(home, 'first');
fill('new');
if (scenario !== 'restore') await backups.createBackup(home, 'second');
const countSteps = dieAtStep(Number(step));
if (scenario === 'restore') await backups.restoreBackup(first.success ? first.backupId : '');
// The third pushes the first out.
else await backups.createBackup(home, 'third');
process.send?.(countSteps(), () => process.exit(0));
