import type { PoolApiConfig, PoolRecipe, PoolSearchVariant, PoolSummary } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import type { SiteView } from '../../../platform/shell-sites';
import { assertApiHostAllowed, fetchJsonInView, readJsonPath } from './pool-requests';
import { playablePreview } from './result-rows';

interface ApiSearch {
  view: SiteView;
  slug: string;
  api: PoolApiConfig;
  /** The catalogue's, which says where the user's session may go. */
  ownRecipe: PoolRecipe;
  signal: AbortSignal;
  /** Signs the user in again, when that can be done. */
  signIn(): Promise<boolean>;
}

/** Searches a site through its JSON interface. */
export async function searchTrackViaApi(
  search: ApiSearch,
  { artist, title }: WantedTrack,
): Promise<PoolSearchVariant[]> {
  const { view, slug, api, ownRecipe, signal, signIn } = search;
  const query = `${artist} ${title}`.trim();
  const address = api.searchUrlTemplate.replace('{query}', () => encodeURIComponent(query));
  assertApiHostAllowed(address, ownRecipe);
  const ask = () => fetchJsonInView(view, address, {}, signal);
  let answer = await ask();
  if (answer.loginRedirect && (await signIn())) answer = await ask();
  if (answer.loginRedirect) throw new Refusal('pool-signed-out');
  const isSuccess = answer.status >= 200 && answer.status < 300;
  // A site under maintenance answers with a page of its own.
  if (!answer.ok && !(isSuccess && answer.isEmpty)) throw new Refusal('search-failed');
  return mapApiResponseToVariants(api, answer.json, { slug, recipe: ownRecipe });
}

/** Places count only what can be used: an id is the place of the song, then that of its version. */
export function mapApiResponseToVariants(
  api: PoolApiConfig,
  answer: unknown,
  { slug, recipe }: Pick<PoolSummary, 'slug' | 'recipe'>,
): PoolSearchVariant[] {
  const { resultsPath, fieldMap, variants, preview } = api;
  return recordsAt(answer, resultsPath).flatMap((row, rowIndex) => {
    const rid = numberAt(row, fieldMap.id);
    const mix = textAt(row, fieldMap.mix);
    const title = textAt(row, fieldMap.title) + (mix && ` (${mix})`);
    return recordsAt(row, variants.path)
      .map((variant) => ({ variant, tid: numberAt(variant, variants.idField) }))
      .filter(({ tid }) => Number.isFinite(rid) && Number.isFinite(tid))
      .map(({ variant, tid }, cellIndex) => {
        // Only some pools exchange a token for a sound.
        const previewToken = recipe.previewResolve && textAt(variant, preview?.tokenField);
        return {
          id: `${slug}:${rowIndex}:${cellIndex}`,
          rowIndex,
          cellIndex,
          artist: textAt(row, fieldMap.artist),
          title,
          variantLabel: textAt(variant, variants.labelField),
          downloadTriggerSelector: '',
          ...(previewToken ? { previewToken } : playablePreview(textAt(row, preview?.urlField), recipe)),
          apiDownload: { rid, tid },
        };
      });
  });
}

function recordsAt(value: unknown, path: string): object[] {
  const list = readJsonPath(value, path);
  return Array.isArray(list) ? list.filter((entry) => entry !== null && typeof entry === 'object') : [];
}

export function textAt(value: unknown, path: string | undefined): string {
  return path ? String(readJsonPath(value, path) ?? '') : '';
}

/** An empty text is no number, and no 0. */
function numberAt(value: unknown, path: string): number {
  return Number(textAt(value, path) || Number.NaN);
}
