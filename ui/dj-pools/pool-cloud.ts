import { z } from 'zod';
import type { PoolSearchVariant } from '../../common/dj-pool-recipes';
import type { PoolPageCapture, SessionProbeConfig, WantedTrack } from '../../common/dj-pools';
import { hasHostedCloud } from '../config/build-settings';
import { askCloud, CloudError, sendToCloud } from '../services/api';

const recipeSchema = z.looseObject({
  version: z.union([z.string(), z.number()]),
  selectors: z.record(z.string(), z.unknown()).nullish(),
  extractionSchema: z.record(z.string(), z.unknown()).nullish(),
});

/** How a pool is searched today, as the makers keep it in the cloud. What the window does not read goes on untouched. */
export type ServerRecipe = z.infer<typeof recipeSchema>;
export type RecipeVersion = ServerRecipe['version'];

const variantSchema = z.looseObject({
  id: z.string(),
  rowIndex: z.number(),
  cellIndex: z.number(),
  artist: z.string(),
  title: z.string(),
  variantLabel: z.string(),
  downloadTriggerSelector: z.string(),
  previewUrl: z.string().optional(),
  previewToken: z.string().optional(),
  apiDownload: z.object({ rid: z.number(), tid: z.number() }).optional(),
});

const foundBeforeSchema = z.object({
  results: z.array(variantSchema),
  recipeVersion: z.union([z.string(), z.number()]),
});

export interface PoolSearchCacheEntry extends WantedTrack {
  slug: string;
  /** As the pool answered. */
  results: PoolSearchVariant[];
  outcome: 'found' | 'empty';
  /** Another version of the recipe may find something else. */
  recipeVersion: RecipeVersion;
}

const probesSchema = z.array(
  z.object({
    slug: z.string(),
    sessionProbe: z.object({
      probeUrl: z.string().optional(),
      loggedInSelector: z.string().optional(),
      loggedOutUrlPattern: z.string().optional(),
    }),
  }),
);

/** Sent when a pool has the song on its site and the search does not see it. */
export interface RecipeReport extends PoolPageCapture {
  slug: string;
  poolDisplayName: string;
  failureMode: 'no-rows';
  extractedCount: 0;
  recipe?: ServerRecipe;
}

/** Nothing for a pool that has none yet. Without a cloud it fails: then the recipe that came with the application counts. */
export async function fetchActiveRecipe(slug: string, signal?: AbortSignal): Promise<ServerRecipe | undefined> {
  if (!hasHostedCloud) throw new Error('This copy of Harbenlow was built without a cloud.');
  return askCloud(recipeSchema, ['dj-pools', slug, 'recipe', 'active'], {
    signal,
    failure: 'Failed to fetch active recipe',
    on: { 404: () => undefined },
  });
}

/** What somebody has found before. Whatever goes wrong, the pool can still be searched. */
export async function getSearchCache(
  slug: string,
  { artist, title }: WantedTrack,
  signal?: AbortSignal,
): Promise<Pick<PoolSearchCacheEntry, 'results' | 'recipeVersion'> | undefined> {
  try {
    return await askCloud(foundBeforeSchema, ['dj-pools', slug, 'search-cache'], {
      query: { artist, title },
      signal,
      failure: '[dj-pools] search-cache GET failed',
      on: { 404: () => undefined },
    });
  } catch (error) {
    if (error instanceof CloudError) console.warn(`${error.message} — treating as a cache miss`);
    else console.warn('[dj-pools] search-cache GET threw — treating as a cache miss', error);
    return undefined;
  }
}

/** Never fails: the next search only takes longer. */
export async function putSearchCache({ slug, ...entry }: PoolSearchCacheEntry): Promise<void> {
  try {
    await sendToCloud(['dj-pools', slug, 'search-cache'], {
      body: entry,
      failure: '[dj-pools] search-cache PUT failed',
    });
  } catch (error) {
    if (error instanceof CloudError) console.warn(error.message);
    else console.warn('[dj-pools] search-cache PUT threw — swallowing', error);
  }
}

/** By pool, how its site tells whether somebody is signed in. A pool without an entry is looked at in the usual way. */
export async function fetchSessionProbeConfigs(): Promise<Map<string, SessionProbeConfig>> {
  if (!hasHostedCloud) return new Map();
  const probes = await askCloud(probesSchema, ['dj-pools', 'session-probes']).catch(() => []);
  return new Map(probes.map(({ slug, sessionProbe }) => [slug, sessionProbe]));
}

export async function submitRecipeReport(report: RecipeReport): Promise<void> {
  await sendToCloud(['dj-pools', 'recipe-reports'], { body: report, failure: 'Failed to submit recipe report' });
}
