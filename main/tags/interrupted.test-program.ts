/**
 * One process of the test with this name: it opens the library in a folder, writes what is still to be written, and dies
 * on the way. Should it live on, it says so.
 */
import { installTestShell } from '../../platform/testing';
import { dieAtStep } from '../../tests/die-at-step';
import { openTestDatabase } from '../database/testing';
import { openTestTagEditing } from './testing';

const [, , folder = '', step = ''] = process.argv;
installTestShell();
const { services } = openTestTagEditing(openTestDatabase(folder));
dieAtStep(Number(step));
services.queue.start();
await services.queue.writeAll();
process.send?.('done', () => process.exit(0));
