// Runs once before the tests: threads and page scripts are started from their built files, and windows need a display.
import { buildMain } from './build.mjs';
import { ensureDisplay } from './virtual-display.mjs';

export async function setup() {
  await Promise.all([buildMain(), ensureDisplay()]);
}
