/**
 * One process of the test with this name: it downloads a song into "Music" in a home folder, which holds the library too,
 * and dies on the way. Should it live on, it tells how many moments there were to die at.
 */
import { copyFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { installTestShell } from '../../../platform/testing';
import { dieAtStep } from '../../../tests/die-at-step';
import { openTestDatabase } from '../../database/testing';
import { LibraryServices } from '../../library/library-services';
import { DjPoolRoutingRuleRepository } from '../accounts/routing-rule-repository';
import type { PoolSearches } from '../search/pool-searches';
import { OutputRouter } from './output-router';
import { VariantDownloads } from './variant-downloads';

const [, , home = '', step = ''] = process.argv;
installTestShell().process.userDataFolder = home;
const db = openTestDatabase(home);
db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [join(home, 'Music')]);

const variant = { id: 'pool:0:0', rowIndex: 0, cellIndex: 0, artist: 'Band', title: 'Song', variantLabel: 'Clean' };
const session = {
  view: {},
  site: {
    async download(_begin: unknown, { folder }: { folder: string }) {
      mkdirSync(folder, { recursive: true });
      copyFileSync(join(home, 'on the site.mp3'), join(folder, 'arrived'));
      return { path: join(folder, 'arrived'), offeredName: 'song.mp3' };
    },
  },
};
const searches = {
  latestOf: () => ({ variants: [variant], recipe: {} }),
  inOwnView: (_slug: string, work: (...args: unknown[]) => unknown) => work(session),
} as unknown as PoolSearches;
const library = new LibraryServices();
const router = new OutputRouter(new DjPoolRoutingRuleRepository(), library);
const downloads = new VariantDownloads({ searches, router, library });

const countSteps = dieAtStep(Number(step));
const { trackId } = await downloads.download({ slug: 'pool', variantId: variant.id });
if (trackId === null) throw new Error('The song has no track.');
process.send?.(countSteps(), () => process.exit(0));
