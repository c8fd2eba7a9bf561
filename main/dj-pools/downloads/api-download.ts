/*
 * Downloads a file from a pool whose site has a JSON interface. resolveApiDownload first settles
 * which recipe and ids to use, or gives undefined if something is missing. ApiDownload then has an
 * address minted, streams the file from it, and mints a second one if the first is forbidden.
 * Requests to the interface go through #ask, which checks the host and signs in again if needed.
 * The pool is told of the download in the background, after the file has arrived.
 */
import type { PoolApiDownload, PoolApiVariant, PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { VariantDownloadRequest } from '../../../common/dj-pools';
import { isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { SiteFile } from '../../../platform/shell-sites';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { getPoolDownloadAuth } from '../catalogue/built-in-pools';
import { textAt } from '../search/api-search';
import { assertApiHostAllowed, fetchJsonInView, type PageAnswer, type PageRequest } from '../search/pool-requests';
import type { PoolSearches } from '../search/pool-searches';
import { type Arrival, watchArrival } from './arrival-watch';
import { isSame } from './page-download';
import { streamSignedUrlToFile } from './signed-file';

interface ApiPlan {
  recipe: PoolRecipe;
  download: PoolApiDownload;
  apiDownload: PoolApiVariant;
}

/** What the window has chosen counts first; what was searched for last helps out where that says too little. */
export function resolveApiDownload(request: VariantDownloadRequest, searches: PoolSearches): ApiPlan | undefined {
  const latest = searches.latestOf(request.slug);
  // A recipe counts only if its mode is "api", so a request with another kind of recipe falls back
  // to that of the latest search.
  const recipe = [request.recipe, latest?.recipe].find((candidate) => candidate?.mode === 'api');
  const download = recipe?.apiConfig?.download;
  // In a later list, another song can stand at the place that the id names.
  const isChosen = (variant: PoolSearchVariant) =>
    variant.id === request.variantId && isSame(variant, request.variant ?? variant);
  // Ids sent along with the request spare the search in the list. Without a variant in the
  // request, isChosen compares the listed one with itself, which leaves the decision to the id.
  const apiDownload = request.apiDownload ?? latest?.variants.find(isChosen)?.apiDownload;
  return download && apiDownload && { recipe, download, apiDownload };
}

/** Asks the site's JSON interface for a file: first for its address, as the signed-in visitor, then for the file itself. */
export class ApiDownload {
  readonly #searches: PoolSearches;
  readonly #request: VariantDownloadRequest;
  readonly #plan: ApiPlan;

  constructor(searches: PoolSearches, request: VariantDownloadRequest, plan: ApiPlan) {
    this.#searches = searches;
    this.#request = request;
    this.#plan = plan;
  }

  async run(arrival: Arrival): Promise<SiteFile> {
    const { slug } = this.#request;
    const offer = await this.#mint();
    // textAt may find no name, and then the last part of the address's path serves.
    const offeredName = offer.name || filenameFromSignedUrl(offer.address);
    if (!offeredName) throw new Refusal('download-without-name', { slug });
    // Each attempt gets a watch of its own, so a second one starts with fresh time limits.
    const fetchFrom = (address: string) =>
      watchArrival(this.#request, arrival, (watched) => streamSignedUrlToFile(address, offeredName, watched)).catch(
        (error) => {
          // Requests fail in this way when their connection is lost.
          throw error instanceof TypeError ? new Refusal('download-interrupted', { slug }, { cause: error }) : error;
        },
      );
    // Only "download-forbidden" leads to another attempt, and only once: if the new address fails
    // too, that error reaches the caller. The name from the first offer is kept.
    const path = await fetchFrom(offer.address).catch(async (error) => {
      if (!isRefusal(error, 'download-forbidden')) throw error;
      logger.info(`[dj-pools] The address of a file from ${slug} has expired, so another one is asked for`);
      return fetchFrom((await this.#mint()).address);
    });
    inBackground(`telling ${slug} of a download`, () => this.#tellDone());
    return { path, offeredName };
  }

  async #mint(): Promise<{ address: string; name: string }> {
    const { slug } = this.#request;
    const { download, recipe } = this.#plan;
    const { urlTemplate, method, bodyTemplate, signedUrlField, filenameField } = download;
    // Handed over for POST only; for other methods #ask gets an empty request.
    const form = { method: 'POST', body: bodyTemplate && this.#fillIn(bodyTemplate), contentType: FORM };
    const { ok, status, json, loginRedirect } = await this.#ask(
      this.#fillIn(urlTemplate),
      method === 'POST' ? form : {},
    );
    // #ask has already tried to sign in by now, so a redirect that is still there means that this
    // did not help.
    if (loginRedirect) throw new Refusal('download-unauthorized', { slug });
    // The test for null is needed because typeof null is "object" too.
    if (!ok || json === null || typeof json !== 'object') throw new Refusal('download-refused', { slug, status });
    const address = textAt(json, signedUrlField);
    if (!address) throw new Refusal('download-without-address', { slug });
    // The address comes out of the site's answer, so its host is checked before anything is
    // fetched from it.
    assertApiHostAllowed(address, recipe);
    return { address, name: textAt(json, filenameField) };
  }

  /** The user's session and token go to the pool's own hosts only, whatever the recipe says. */
  #ask(address: string, request: PageRequest): Promise<PageAnswer> {
    const { slug } = this.#request;
    const auth = getPoolDownloadAuth(slug);
    // No file arrives here, so the folder is empty and progress is never reported, which also
    // means that the drive is never looked at. What remains is the limit of 60 seconds for a
    // start, which covers loading the view, asking and signing in together.
    return this.#searches.inOwnView(slug, (session, stop) =>
      watchArrival(this.#request, { folder: '', signal: stop, onProgress: () => {} }, async ({ signal }) => {
        // Uses the recipe of the session's pool, not that of the plan, which may have come with
        // the request.
        assertApiHostAllowed(address, session.pool.recipe);
        const view = await session.ensureViewLoaded(signal);
        const ask = () => fetchJsonInView(view, address, { ...request, auth }, signal);
        const answer = await ask();
        // Asks again only if signing in worked. Otherwise the first answer goes back with its
        // loginRedirect, for #mint to refuse.
        return answer.loginRedirect && (await session.ensureSignedIn(signal)) ? ask() : answer;
      }),
    );
  }

  async #tellDone(): Promise<void> {
    const template = this.#plan.recipe.apiConfig?.downloadedTelemetryUrlTemplate;
    if (template) await this.#ask(this.#fillIn(template), {});
  }

  #fillIn(template: string): string {
    const { rid, tid } = this.#plan.apiDownload;
    // Replaces the first {rid} and the first {tid}. Encoding keeps an id from changing the address
    // or form around it: "a/b&c" becomes "a%2Fb%26c".
    return template.replace('{rid}', () => encodeURIComponent(rid)).replace('{tid}', () => encodeURIComponent(tid));
  }
}

/**
 * May stand below the class, because it is read only when a download runs, after the module has
 * been evaluated.
 */
const FORM = 'application/x-www-form-urlencoded';

function filenameFromSignedUrl(address: string): string {
  // The query is left out: "/files/My+Song%20(Clean).mp3?x=1" ends as "My Song (Clean).mp3". A
  // path that ends in a slash gives an empty name, which run refuses.
  const lastPart = new URL(address).pathname.split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(lastPart.replaceAll('+', ' ')).trim();
  } catch {
    // A stray percent sign, as in "100%.mp3", makes decoding throw, so the name is then taken
    // undecoded.
    return lastPart.trim();
  }
}
