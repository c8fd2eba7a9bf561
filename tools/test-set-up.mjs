// Runs once before the tests: threads and page scripts are started from their built files, also by a test.
import { buildMain } from './build.mjs';

export const setup = () => buildMain();
