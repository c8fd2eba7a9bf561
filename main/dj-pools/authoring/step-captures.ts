/*
 * Records one step of a recipe. captureStepOf hands the step to the function for its kind; most of
 * these run an observer script through observeUser, wait for the user's action and then take a
 * picture. What they return is merged with the address and title of the page that the step ended
 * on.
 */
import type { ObservedElement, RecordedStep } from '../../../common/dj-pool-authoring';
import type { SearchSubmitStrategy } from '../../../common/dj-pool-recipes';
import { HAS_PASSWORD_FIELD } from '../sites/page-signs';
import type { PoolSession } from '../sites/pool-session';
import {
  type AwaitedClick,
  buildObservedClickScript,
  buildPreviewObserveScript,
  buildSubmitObserveScript,
} from './observer-scripts';
import { observeUser, untilPageIsThere } from './site-observer';

/** How long the results may take to begin loading. Some pages show them without loading anew. */
const SUBMIT_SETTLE_MS = 5000;
/**
 * The order is the precedence: when an address has both s and q filled, s is taken.
 */
const QUERY_PARAMETERS = ['s', 'q', 'query', 'search', 'term', 'keyword', 'keywords'];

export type StepCapture = RecordedStep['stepKind'];

interface CaptureOptions {
  session: PoolSession;
  stepIndex: number;
  /** Calls the step off. */
  signal: AbortSignal;
}

interface SubmitObservation extends ObservedElement {
  strategy: SearchSubmitStrategy;
  typedQuery: string;
}

type PreviewObservation = ObservedElement &
  Pick<RecordedStep, 'capturedPreviewUrl' | 'previewUrlAttribute' | 'previewSelectorHint' | 'previewInitiatorStack'>;

/** Waits for one step of a recording, and tells what the user did and what the site shows after it. */
export async function captureStepOf(stepKind: StepCapture, options: CaptureOptions): Promise<RecordedStep> {
  const { session, stepIndex } = options;
  // The step must be over before whereabouts reads the page, or it would name the page the user
  // came from. The details are spread last, so a field they share with it wins.
  const details = await capture(stepKind, options);
  return { stepIndex, stepKind, ...(await whereabouts(session)), ...details };
}

export async function whereabouts({ site, view }: PoolSession): Promise<Pick<RecordedStep, 'url' | 'pageTitle'>> {
  // The script is run only on a shown site. Otherwise the title is an empty string.
  const pageTitle = site.isShown ? await view.glance('document.title') : undefined;
  return { url: view.url ?? '', pageTitle: String(pageTitle ?? '') };
}

async function capture(stepKind: StepCapture, options: CaptureOptions): Promise<Partial<RecordedStep>> {
  switch (stepKind) {
    case 'navigate':
      return goHome(options.session);
    case 'submit-search':
      return captureSubmit(options);
    case 'tag-preview':
      return capturePreview(options);
    case 'confirm':
      return {};
    default:
      return captureClick(stepKind, options);
  }
}

async function goHome(session: PoolSession): Promise<Partial<RecordedStep>> {
  const { view, pool } = session;
  const { homepageUrl } = pool.recipe;
  await untilPageIsThere(session);
  // untilPageIsThere may have loaded the home page itself just now. The comparison spares a second
  // load.
  if (view.url !== homepageUrl) await view.load(homepageUrl);
  return {};
}

async function captureClick(
  stepKind: AwaitedClick,
  { session, stepIndex, signal }: CaptureOptions,
): Promise<Partial<RecordedStep>> {
  const seen = await observeUser(session, (limit) => buildObservedClickScript(limit, stepKind), signal);
  // observeUser answers nothing for a time-out and for an aborted signal alike, so both end in
  // this error.
  if (!seen) throw new Error(`Timed out waiting for user click during step ${stepIndex} (${stepKind}).`);
  return { ...seen, screenshotPngBase64: await session.takePicture() };
}

async function captureSubmit(options: CaptureOptions): Promise<Partial<RecordedStep>> {
  const { session, stepIndex, signal } = options;
  const seen = await observeUser<SubmitObservation>(session, buildSubmitObserveScript, signal);
  if (!seen) throw new Error(`Timed out waiting for the user to submit the search during step ${stepIndex}.`);
  // These two are taken out because the recorded step keeps them under other names, submitStrategy
  // and capturedQuery.
  const { strategy, typedQuery, ...elements } = seen;
  await untilLoaded(session);
  // The user deals with what the site wants first, and searches again.
  if (!signal.aborted && (await isTurnedAway(session))) return captureSubmit(options);
  // The typed text comes first, the address second: blanks typed on a page with ?q=house give
  // "house". If both are empty, capturedQuery is left out of the step.
  const capturedQuery = typedQuery.trim() || queryOf(session.view.url);
  return {
    ...elements,
    submitStrategy: strategy,
    ...(capturedQuery && { capturedQuery }),
    screenshotPngBase64: await session.takePicture(),
  };
}

/** To a sign-in or to a check for humans, which sites answer with an error's status. */
async function isTurnedAway({ view }: PoolSession): Promise<boolean> {
  // A missing status counts as 200. The page is searched for a password field only when the status
  // is below 400.
  return (view.status ?? 200) >= 400 || Boolean(await view.glance(HAS_PASSWORD_FIELD));
}

/**
 * Resolves at the first load of this very view or after 5 seconds, whichever comes first, and
 * never rejects. Loads of other views are ignored.
 */
function untilLoaded({ site, view }: PoolSession): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(end, SUBMIT_SETTLE_MS);
    const unsubscribe = site.on('load', (loaded) => loaded === view && end());
    function end(): void {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    }
  });
}

/** Many sites name in the address what was searched for. */
function queryOf(address = ''): string | undefined {
  // An address that cannot be parsed counts as one without parameters.
  const values = URL.canParse(address) ? new URL(address).searchParams : new URLSearchParams();
  // Blank values are passed over, so ?s=&q=house gives "house".
  return QUERY_PARAMETERS.map((name) => values.get(name)?.trim()).find(Boolean);
}

async function capturePreview({ session, stepIndex, signal }: CaptureOptions): Promise<Partial<RecordedStep>> {
  const seen = await observeUser<PreviewObservation>(session, buildPreviewObserveScript, signal);
  if (!seen) throw new Error(`Timed out waiting for the preview click during step ${stepIndex} (tag-preview).`);
  return { ...seen, screenshotPngBase64: await session.takePicture() };
}
