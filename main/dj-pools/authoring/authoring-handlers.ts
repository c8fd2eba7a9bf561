/*
 * Answers the requests of the recording wizard and the recipe builder: it checks what came with a
 * request and passes it to helpers that are made once per setup. The teacher works with the same
 * recorder and captures as the other requests do, so they share their state. A running recording
 * is named by its id, and where a pool is needed, its slug is looked up in the catalogue first.
 * One abort controller stands for the builder's current work, and its signal is handed to the
 * requests that drive the site.
 */
import type { RecordingStep } from '../../../common/dj-pool-authoring';
import { StoppedError } from '../../jobs';
import { getMainWindow, sendToMainWindow } from '../../shell/main-window';
import { handleWithAuth } from '../../shell/requests';
import type { DjPoolSubscriptionRepository } from '../accounts/subscription-repository';
import type { PoolCatalogService } from '../catalogue/pool-catalogue';
import type { PoolSearches } from '../search/pool-searches';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import { RecipeRecorder } from './recipe-recorder';
import { RecipeValidation } from './recipe-validation';
import { RecipeBuilderCapture } from './stage-captures';
import { TeachRecorder } from './teach-recorder';

interface Collaborators {
  catalog: PoolCatalogService;
  subscriptions: DjPoolSubscriptionRepository;
  sessions: PoolSessionManager;
  searches: PoolSearches;
}

/** What the makers' tools ask, with which the application is taught how a pool is searched. */
export function setupAuthoringHandlers({ catalog, subscriptions, sessions, searches }: Collaborators): void {
  const recorder = new RecipeRecorder(sessions);
  const captures = new RecipeBuilderCapture(sessions);
  const teacher = new TeachRecorder(recorder, captures);
  const validation = new RecipeValidation({ sessions, searches });
  // What goes on from here is the slug of the pool that the catalogue found, not the text from the
  // request. It is looked up before a recorder, session or subscription is asked for anything.
  const slugOf = (payload: { slug: string } | undefined) => catalog.requirePool(payload?.slug as string).slug;

  /** The builder drives the site by itself. It has to leave it when the user goes on by hand or closes the wizard. */
  let builder = new AbortController();
  // An aborted controller can't be used again, so a new one takes its place at once. Work that has
  // begun keeps the old signal and is stopped, while the handlers read `builder.signal` anew at
  // each request and get a fresh one.
  const stopBuilder = () => {
    builder.abort(new StoppedError());
    builder = new AbortController();
  };

  handleWithAuth('dj:pools:start-recording', (_request, payload) => {
    // This comes before the slug is looked up, so the builder is stopped even when the recording
    // can't start.
    stopBuilder();
    return recorder.startRecording(slugOf(payload));
  });
  handleWithAuth('dj:pools:capture-step', (_request, payload) => {
    const { recordingId, stepIndex, stepKind } = readStep(payload, 'capture-step');
    // Only a literal true confirms the file. A missing value or a text such as "true" counts as
    // no.
    const isRightFile = payload.confirmedCorrectFile === true;
    // The payload has been checked by now. A malformed request throws before `telling` is reached,
    // so no step is reported for it.
    return telling(payload, recorder.captureStep(recordingId, stepIndex, stepKind, isRightFile));
  });
  handleWithAuth('dj:pools:skip-step', (_request, payload) => {
    const { recordingId, stepIndex, stepKind } = readStep(payload, 'skip-step');
    return telling(payload, recorder.recordSkip(recordingId, stepIndex, stepKind));
  });
  handleWithAuth('dj:pools:redo-step', (_request, payload) => {
    const id = readId(payload, 'redo-step');
    // `readStep` would not do here, as it also demands a step kind, which a redo does not need.
    if (typeof payload.stepIndex !== 'number') throw new Error('Invalid redo-step payload');
    return recorder.redoStep(id, payload.stepIndex);
  });
  handleWithAuth('dj:pools:capture-variant', (_request, payload) => {
    const id = readId(payload, 'capture-variant');
    const { tag, captureKind, linkedVariantId } = payload;
    if (typeof tag !== 'string' || !['download', 'preview'].includes(captureKind))
      throw new Error('Invalid capture-variant payload');
    // A download stands by itself, but a preview has to name the variant that it belongs to. The
    // kind was checked above, so what gets past this line is a preview.
    if (captureKind === 'download') return recorder.captureVariant(id, { tag });
    if (!linkedVariantId) throw new Error('captureVariant(preview) requires linkedVariantId.');
    return recorder.captureVariant(id, { tag, linkedVariantId });
  });
  handleWithAuth('dj:pools:cancel-variant-capture', async (_request, payload) => {
    const cancelled = await recorder.cancelInFlight(readId(payload, 'cancel-variant-capture'));
    // The window learns only whether something was called off: undefined from the recorder means
    // that nothing was.
    return { cancelled: cancelled !== undefined };
  });
  handleWithAuth('dj:pools:finish-variants', (_request, payload) =>
    recorder.finishVariants(readId(payload, 'finish-variants')),
  );
  handleWithAuth('dj:pools:reopen-variants', (_request, payload) =>
    recorder.reopenVariants(readId(payload, 'reopen-variants')),
  );
  handleWithAuth('dj:pools:finish-recording', (_request, payload) =>
    recorder.finishRecording(readId(payload, 'finish-recording')),
  );
  handleWithAuth('dj:pools:abort-recording', (_request, payload) =>
    recorder.abortRecording(readId(payload, 'abort-recording')),
  );
  handleWithAuth('dj:pools:mark-recipe-recorded', (_request, payload) =>
    subscriptions.markRecipeRecorded(slugOf(payload)),
  );

  handleWithAuth('dj:pools:builder:capture-stage', (_request, payload) =>
    captures.captureAt(slugOf(payload), payload.stage, builder.signal),
  );
  handleWithAuth('dj:pools:builder:teach-arm', async (_request, payload) => {
    // When the main window navigates, the wizard that waits for the row may be gone, so that stops
    // the builder too.
    const unsubscribe = getMainWindow()?.on('navigate', stopBuilder);
    try {
      // The await is needed. Without it, `finally` would run as soon as the promise exists, and a
      // navigation during the wait would no longer stop the builder.
      return await teacher.captureTaughtRow(sessions.getSession(slugOf(payload)), payload, builder.signal);
    } finally {
      unsubscribe?.();
    }
  });
  handleWithAuth('dj:pools:builder:teach-cancel', stopBuilder);

  handleWithAuth('dj:pools:validate-recipe', (_request, payload) =>
    validation.validateRecipe(slugOf(payload), payload, payload.query),
  );
  handleWithAuth('dj:pools:builder:validate-preview', (_request, payload) =>
    validation.validatePreview(slugOf(payload), payload, payload.query, builder.signal),
  );
}

function readId(payload: { recordingId: string } | undefined, request: string): string {
  if (typeof payload?.recordingId !== 'string') throw new Error(`Invalid ${request} payload`);
  return payload.recordingId;
}

function readStep(payload: RecordingStep, request: string): RecordingStep {
  // Called for its check alone. It also refuses a missing payload, so the fields can be read
  // below.
  readId(payload, request);
  if (typeof payload.stepIndex !== 'number' || typeof payload.stepKind !== 'string')
    throw new Error(`Invalid ${request} payload`);
  return payload;
}

/** Whoever follows a recording hears of each step, also of one that failed. */
async function telling<Answer>(step: RecordingStep, work: Promise<Answer>): Promise<Answer> {
  // Becomes true only after the work has been awaited, so a rejection leaves it false. The
  // `finally` block then sends the message in both cases, and the answer or the error still
  // reaches the caller.
  let captureSucceeded = false;
  try {
    const answer = await work;
    captureSucceeded = true;
    return answer;
  } finally {
    // The three fields are picked out, so that nothing else from the payload goes into the
    // message.
    const { recordingId, stepIndex, stepKind } = step;
    sendToMainWindow('dj:pools:wizard:step-observed', { recordingId, stepIndex, stepKind, captureSucceeded });
  }
}
