import { create } from 'zustand';
import { type CapturedVariant, RECORDER_STEP_KINDS, type RecipeRecording } from '../../../../common/dj-pool-authoring';
import { type Failure, failureOf } from '../../../../common/failures';
import { askMain } from '../../../kit/ask-main';
import type { AuthoredPool } from '../open-wizard';
import { authorRecipe, type SavedRecipe } from '../recipe-cloud';
import {
  RESULT_STEP,
  REVIEW_STEP,
  STEPS,
  type StageView,
  type Step,
  type StepStatus,
  TAGGING_STEP,
} from './recording-steps';

interface RecordingWizard {
  pool: AuthoredPool | undefined;
  /** Undefined before the main process has begun. */
  recordingId: string | undefined;
  currentStep: Step;
  stageView: StageView;
  stepStatuses: Record<Step, StepStatus>;
  /** What ended it. Without a recording there is nothing left to do but to close. */
  failure: Failure | undefined;
  capturedVariants: CapturedVariant[];
  /** While it is armed, one download after the other is waited for. */
  isListening: boolean;
  pendingPreviewForVariantId: string | undefined;
  isRedoInProgress: boolean;
  /** Kept, so that a cloud that did not answer can be asked again. */
  recording: RecipeRecording | undefined;
  /** The cloud is at work. What it writes is saved, also when nobody waits for it any more. */
  authoring: Promise<SavedRecipe> | undefined;
  savedRecipe: SavedRecipe | undefined;
  /** What was searched for in vain by the saved recipe. */
  emptyQuery: string | undefined;
}

const IDLE: RecordingWizard = {
  pool: undefined,
  recordingId: undefined,
  currentStep: 1,
  stageView: 'steps',
  stepStatuses: { 1: 'pending', 2: 'pending', 3: 'pending', 4: 'pending', 5: 'pending', 6: 'pending' },
  failure: undefined,
  capturedVariants: [],
  isListening: false,
  pendingPreviewForVariantId: undefined,
  isRedoInProgress: false,
  recording: undefined,
  authoring: undefined,
  savedRecipe: undefined,
  emptyQuery: undefined,
};

/** How far the recording is whose steps the user does on the pool's site. */
export const useRecordingWizard = create<RecordingWizard>()(() => IDLE);

const { getState: get, setState: set } = useRecordingWizard;

const setStatus = (step: Step, status: StepStatus) =>
  set(({ stepStatuses }) => ({ stepStatuses: { ...stepStatuses, [step]: status } }));

/** With the recording that runs when it is called. What comes back after that has ended is dropped. */
async function withRecording<Answer>(work: (recordingId: string) => Promise<Answer>): Promise<Answer | undefined> {
  const { recordingId } = get();
  if (!recordingId) return undefined;
  try {
    const answer = await work(recordingId);
    return get().recordingId === recordingId ? answer : undefined;
  } catch (error) {
    if (get().recordingId === recordingId) throw error;
    return undefined;
  }
}

/** Begins on the site, which has to be shown. */
export async function startRecordingWizard(pool: AuthoredPool): Promise<void> {
  set({ ...IDLE, pool });
  try {
    const { recordingId } = await askMain('dj:pools:start-recording', { slug: pool.slug });
    // The wizard was closed meanwhile.
    if (get().pool !== pool) return void abort(recordingId);
    set({ recordingId });
    await recordStepsFrom(1);
  } catch (error) {
    if (get().pool === pool) fail(error);
  }
}

/** Yields what becomes of the recording. */
export function leaveRecordingWizard(): 'lost' | 'saved' | Promise<SavedRecipe> {
  const { recordingId, authoring, savedRecipe } = get();
  if (recordingId) abort(recordingId);
  set(IDLE);
  return savedRecipe ? 'saved' : (authoring ?? 'lost');
}

function abort(recordingId: string): void {
  askMain('dj:pools:abort-recording', { recordingId }).catch((error) =>
    console.warn('[RecordRecipeWizard] The recording could not be ended:', error),
  );
}

/** A recording with a gap is worth nothing. */
function fail(error: unknown): void {
  const { recordingId, currentStep, stageView } = get();
  if (stageView === 'steps') setStatus(currentStep, 'errored');
  if (recordingId) abort(recordingId);
  set({ failure: failureOf(error), recordingId: undefined, isListening: false });
}

/** The fifth step follows by itself. */
async function recordStepsFrom(first: Step): Promise<void> {
  for (const step of STEPS.filter((one) => one >= first && one <= RESULT_STEP)) {
    if (!(await recordStep(step))) return;
  }
  await enterTagging();
}

/** Answers when the user has done the step or skipped it; false when it is not the one to be done any more. */
async function recordStep(stepIndex: Step): Promise<boolean> {
  const stepKind = RECORDER_STEP_KINDS[stepIndex];
  if (!stepKind) return false;
  setStatus(stepIndex, 'in-progress');
  set({ currentStep: stepIndex, stageView: 'steps' });
  const confirmed = stepIndex === REVIEW_STEP && { confirmedCorrectFile: true };
  const step = await withRecording((recordingId) =>
    askMain('dj:pools:capture-step', { recordingId, stepIndex, stepKind, ...confirmed }),
  );
  if (!step || step.cancelled) return false;
  setStatus(stepIndex, step.skipped ? 'skipped' : 'completed');
  return true;
}

/** For what a button starts: the banner tells its failure. */
const orFail =
  <Values extends unknown[]>(work: (...values: Values) => Promise<unknown>) =>
  async (...values: Values): Promise<void> => {
    const { recordingId } = get();
    try {
      await work(...values);
    } catch (error) {
      if (get().recordingId === recordingId) fail(error);
    }
  };

/** A second click on a button comes too late for what the first one has done. */
const once = <Answer>(work: () => Promise<Answer>): (() => Promise<Answer | undefined>) => {
  let isRunning = false;
  return async () => {
    if (isRunning) return undefined;
    isRunning = true;
    try {
      return await work();
    } finally {
      isRunning = false;
    }
  };
};

/** Where the versions stand in the list of results, there is no page of a single song. */
export const skipResult = orFail(
  once(() =>
    withRecording((recordingId) =>
      askMain('dj:pools:skip-step', { recordingId, stepIndex: RESULT_STEP, stepKind: 'click-result' }),
    ),
  ),
);

/** Records a step once more, and then goes on where it was. `onDone` hears of it. */
export const redoStep = orFail(async (step: Step, onDone: () => void) => {
  const { currentStep, stageView } = get();
  await leaveTagging();
  set({ isRedoInProgress: true });
  try {
    const redo = await withRecording((recordingId) => askMain('dj:pools:redo-step', { recordingId, stepIndex: step }));
    if (!redo) return;
    if (redo.cancelledInFlightStep !== null) {
      for (const later of STEPS.filter((one) => one > step)) setStatus(later, 'pending');
      set({ isRedoInProgress: false });
      return await recordStepsFrom(step);
    }
    if (!(await recordStep(step))) return;
    onDone();
    set({ currentStep, stageView });
    if (stageView === 'tag-downloads') void listen();
  } finally {
    set({ isRedoInProgress: false });
  }
});

async function enterTagging(): Promise<void> {
  setStatus(TAGGING_STEP, 'in-progress');
  set({ currentStep: TAGGING_STEP, stageView: 'tag-downloads' });
  void listen();
}

/** Ends when nobody listens any more. */
let listening: Promise<void> = Promise.resolve();

/** Each download that the user clicks becomes a version, until this is paused. */
export async function listen(): Promise<void> {
  if (get().isListening) return;
  await listening;
  if (get().isListening || get().stageView !== 'tag-downloads') return;
  set({ isListening: true });
  listening = captureDownloads();
  await listening;
}

async function captureDownloads(): Promise<void> {
  try {
    while (get().isListening) {
      const captured = await withRecording((recordingId) =>
        askMain('dj:pools:capture-variant', { recordingId, tag: '', captureKind: 'download' }),
      );
      if (!captured) return;
      const { variantId: id, step: downloadStep } = captured;
      set(({ capturedVariants }) => ({ capturedVariants: [...capturedVariants, { id, tag: '', downloadStep }] }));
    }
  } catch {
    // It was paused, or the user has done nothing for long. They can go on at any time.
    set({ isListening: false });
  }
}

export async function pauseListening(): Promise<void> {
  if (!get().isListening) return;
  set({ isListening: false });
  await cancelCapture();
  await listening;
}

/** Ends the wait for a preview as well, after which nobody listens for downloads again. */
async function leaveTagging(): Promise<void> {
  set({ stageView: 'steps' });
  await pauseListening();
  if (get().pendingPreviewForVariantId) await cancelCapture();
}

/** Whoever waited for the click hears that it was called off. */
export const cancelCapture = orFail(() =>
  withRecording((recordingId) => askMain('dj:pools:cancel-variant-capture', { recordingId })),
);

/** The next preview that the user plays belongs to this version. */
export async function capturePreview(id: string): Promise<void> {
  await pauseListening();
  set({ pendingPreviewForVariantId: id });
  try {
    const captured = await withRecording((recordingId) =>
      askMain('dj:pools:capture-variant', { recordingId, tag: '', captureKind: 'preview', linkedVariantId: id }),
    );
    if (captured) changeVariant(id, { previewStep: captured.step });
  } catch (error) {
    // The version is good without one.
    console.warn('[RecordRecipeWizard] No preview was captured:', error);
  }
  set({ pendingPreviewForVariantId: undefined });
  void listen();
}

export function changeVariant(id: string, change: Partial<CapturedVariant>): void {
  set(({ capturedVariants }) => ({
    capturedVariants: capturedVariants.map((variant) => (variant.id === id ? { ...variant, ...change } : variant)),
  }));
}

export async function removeVariant(id: string): Promise<void> {
  set(({ capturedVariants }) => ({ capturedVariants: capturedVariants.filter((variant) => variant.id !== id) }));
  if (get().pendingPreviewForVariantId === id) await cancelCapture();
}

export const finishVariantCapture = orFail(
  once(async () => {
    await leaveTagging();
    await withRecording((recordingId) => askMain('dj:pools:finish-variants', { recordingId }));
    setStatus(TAGGING_STEP, 'completed');
    setStatus(REVIEW_STEP, 'in-progress');
    set({ currentStep: REVIEW_STEP });
  }),
);

export const reopenVariantCapture = orFail(
  once(async () => {
    await withRecording((recordingId) => askMain('dj:pools:reopen-variants', { recordingId }));
    setStatus(REVIEW_STEP, 'pending');
    await enterTagging();
  }),
);

/** Has the cloud write the recipe, and tries it with what the user has searched for. */
export async function createRecipe(): Promise<void> {
  const { pool } = get();
  const isCurrent = () => get().pool === pool;
  if (!pool) return;
  set({ failure: undefined });
  try {
    const recording = get().recording ?? (await finishRecording());
    if (!recording || !isCurrent()) return;
    const authoring = authorRecipe(pool.slug, recording);
    set({ recording, authoring, stageView: 'authoring' });
    const savedRecipe = await authoring;
    if (!isCurrent()) return;
    set({ savedRecipe });

    const query = recording.capturedQuery?.trim();
    if (query) {
      set({ stageView: 'validating' });
      const { selectors, extractionSchema } = savedRecipe;
      const request = { slug: pool.slug, query, selectors, extractionSchema };
      const { ok } = await askMain('dj:pools:validate-recipe', request);
      if (!isCurrent()) return;
      if (!ok) return set({ emptyQuery: query });
    }
    set({ stageView: 'done' });
    askMain('dj:pools:mark-recipe-recorded', { slug: pool.slug }).catch((error) =>
      console.warn('[RecordRecipeWizard] The account could not be marked:', error),
    );
  } catch (error) {
    if (isCurrent()) set({ failure: failureOf(error), authoring: undefined });
  }
}

/** The versions as the user has left them, each with the name that they gave it. */
const finishRecording = once(async (): Promise<RecipeRecording | undefined> => {
  if (!(await recordStep(REVIEW_STEP))) return undefined;
  set({ stageView: 'authoring' });
  const recording = await withRecording((recordingId) => askMain('dj:pools:finish-recording', { recordingId }));
  set({ recordingId: undefined });
  return recording && { ...recording, variants: get().capturedVariants };
});
