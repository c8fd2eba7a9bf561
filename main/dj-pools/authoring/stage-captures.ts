/*
 * Brings a pool's window to the wanted stage and captures its HTML and a screenshot. captureAt
 * runs this as a job under a time limit: it shows the window, waits for the page and, for the
 * results stage, tries seed words until a list shows. captureStage does the last part alone, for a
 * session whose site is already shown.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { type BuilderStage, type StageCapture, WIDELY_STOCKED_ARTIST } from '../../../common/dj-pool-authoring';
import { Refusal } from '../../../common/refusal';
import { jobs, StoppedError, unlessStopped } from '../../jobs';
import { logger } from '../../logger';
import { timeLimit } from '../../time-limit';
import { getPoolSearchUrl } from '../catalogue/built-in-pools';
import type { PoolSession } from '../sites/pool-session';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import { cleanCaptureHtml } from './capture-html';
import { buildResultsSettleScript, buildSeedSearchScript } from './seed-scripts';
import { untilPageIsThere } from './site-observer';

const STAGE_CAPTURE_TIMEOUT_MS = 45_000;
/** Nearly every pool has results for one of them. */
const BUILDER_SEED_TERMS = [WIDELY_STOCKED_ARTIST, 'love', 'remix'];
const POLL_INTERVAL_MS = 600;
const POLL_LIMIT_MS = 8000;
/**
 * The settle script yields 0 or the size of a group of at least 3, so in effect one such group is
 * enough.
 */
const ENOUGH_ROWS = 2;

/** Takes pictures of a pool's site for the cloud, which makes a recipe from them. The user watches it in the site's window. */
export class RecipeBuilderCapture {
  readonly #sessions: PoolSessionManager;

  constructor(sessions: PoolSessionManager) {
    this.#sessions = sessions;
  }

  async captureAt(slug: string, stage: BuilderStage, wanted: AbortSignal): Promise<StageCapture> {
    return jobs.run(async (stop) => {
      const timeOut = timeLimit(STAGE_CAPTURE_TIMEOUT_MS);
      const signal = AbortSignal.any([stop, timeOut]);
      try {
        return await unlessStopped(this.#captureAt(slug, stage, signal), signal);
      } catch (error) {
        // Only an expired time limit gets the friendlier message. A stop from outside and other
        // failures keep their own error.
        if (!timeOut.aborted) throw error;
        throw new Error(`Capturing the ${stage} stage timed out — make sure the pool page is loaded, then try again.`);
      }
    }, wanted);
  }

  async #captureAt(slug: string, stage: BuilderStage, signal: AbortSignal): Promise<StageCapture> {
    await this.#sessions.showWindow(slug);
    const session = this.#sessions.getSession(slug);
    await untilPageIsThere(session, signal);
    if (stage === 'results') await showResults(session, signal);
    return this.captureStage(session, stage);
  }

  async captureStage(session: PoolSession, stage: BuilderStage): Promise<StageCapture> {
    // The window may have gone while the search was running, so this is checked right before the
    // capture.
    if (!session.site.isShown) throw new StoppedError();
    const { html, screenshotBase64, url } = await session.capturePoolView();
    return { stage, url, htmlCleaned: cleanCaptureHtml(html), screenshotPngBase64: screenshotBase64 };
  }
}

/** Searches for words that should find something, until there is a list. Even without one the page says something. */
async function showResults(session: PoolSession, signal: AbortSignal): Promise<void> {
  const { slug } = session.pool;
  const view = await session.ensureViewLoaded(signal);
  for (const term of BUILDER_SEED_TERMS) {
    const address = getPoolSearchUrl(slug, term);
    // A pool with a search address is loaded directly, the others get the word typed into their
    // page. What the typing script answers is not looked at, as the row count decides.
    const isSearched = address ? view.load(address, signal) : view.runScript(buildSeedSearchScript(term), signal);
    // A failed load or script does not end the search: the rows are still counted. Only an aborted
    // signal throws here.
    await isSearched.catch(() => signal.throwIfAborted());
    const rowCount = await countRows(session, term, signal);
    logger.info(`[dj-pools] builder capture: seed '${term}' → approx=${rowCount} rows (pool=${slug})`);
    if (rowCount >= ENOUGH_ROWS) return;
    const { url = '', status = 200 } = view;
    // Nobody can write a recipe from the page of a site that is out of order.
    if (status >= 500) throw new Refusal('site-unreachable', { host: new URL(url).host, error: String(status) });
    if (await session.probeViewSignedOut(view)) throw new Refusal('pool-signed-out');
  }
  logger.warn(
    `[dj-pools] builder capture: NO seed term rendered result rows for pool=${slug} — capturing anyway; the authored recipe will likely fail validation`,
  );
}

async function countRows({ view }: PoolSession, term: string, signal: AbortSignal): Promise<number> {
  await view.whenLoaded(signal).catch(() => signal.throwIfAborted());
  const end = Date.now() + POLL_LIMIT_MS;
  // The count comes before the check of the time, so there is at least one look, 600 ms in at the
  // earliest. After 8 seconds the last count is returned even if it is 0.
  for (;;) {
    await pause(POLL_INTERVAL_MS, undefined, { signal });
    const count = Number((await view.glance(buildResultsSettleScript(term))) ?? 0);
    if (count >= ENOUGH_ROWS || Date.now() >= end) return count;
  }
}
