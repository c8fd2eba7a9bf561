/*
 * Keeps one recording at a time: numbered steps in a map, variants in a list, and at most one
 * capture that waits for the user. Steps 1 to 4 come in order, then variants for as long as their
 * loop is open, then step 6. The place reached is worked out from what is stored, so deleting a
 * step leads back to it. The waiting itself is done by captureStepOf under an abort signal, and
 * skipping, redoing and aborting all end it through #cancel. Addresses loaded meanwhile are
 * attached to the next step or variant that is taken down.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import {
  type CapturedVariant,
  RECORDER_STEP_KINDS,
  type RecipeRecording,
  type RecordedStep,
  type StepKind,
} from '../../../common/dj-pool-authoring';
import type { Unsubscribe } from '../../../platform/desktop-shell';
import { StoppedError } from '../../jobs';
import { logger } from '../../logger';
import { getMainWindow } from '../../shell/main-window';
import type { PoolSession } from '../sites/pool-session';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import { captureStepOf, type StepCapture, whereabouts } from './step-captures';

const VARIANT_LOOP_STEP = 5;
const FINAL_STEP = 6;
/**
 * Reached with steps 1, 2, 3, 4 and 6. Variants do not count towards it.
 */
const MIN_FINISHED_STEPS = 5;
/**
 * How long a cancel waits for a capture to run out before it goes on without it.
 */
const DRAIN_LIMIT_MS = 500;

/**
 * The handle by which other methods reach a running capture: stop tells it to give up, and
 * hasEnded resolves once its finally block has called end.
 */
interface CaptureInFlight {
  stepIndex: number;
  stop: AbortController;
  hasEnded: Promise<void>;
  end(): void;
  /** Takes the place of what was being waited for. */
  skippedStep?: RecordedStep;
}

interface ActiveRecording {
  id: string;
  session: PoolSession;
  startedAt: number;
  steps: Map<number, RecordedStep>;
  variants: CapturedVariant[];
  areVariantsDone: boolean;
  /**
   * Addresses loaded since the last step or variant was taken down.
   */
  navigations: string[];
  inFlight?: CaptureInFlight;
  subscriptions: Unsubscribe[];
}

/** What comes next follows from what is there. So a step that is dropped is asked for again, and then it goes on as before. */
function expectedStepOf({ steps, areVariantsDone }: ActiveRecording): number {
  const missing = [1, 2, 3, 4].find((step) => !steps.has(step));
  // With 1, 3 and 4 stored, 2 is expected. With all four it is 5 until the variants are done, and
  // then 6. Once 6 is stored the answer is 7, so a second step 6 is refused as out of order.
  return missing ?? (areVariantsDone ? FINAL_STEP + Number(steps.has(FINAL_STEP)) : VARIANT_LOOP_STEP);
}

/** Records how the user searches a record pool's site by hand, for a recipe to be made of it. One recording at a time. */
export class RecipeRecorder {
  #active: ActiveRecording | undefined;
  readonly #sessions: PoolSessionManager;

  constructor(sessions: PoolSessionManager) {
    this.#sessions = sessions;
  }

  get isRecording(): boolean {
    return this.#active !== undefined;
  }

  /** In the site's window, which has to be open. */
  startRecording(slug: string): { recordingId: string; homepageUrl: string } {
    if (this.#active) {
      const { slug: other } = this.#active.session.pool;
      throw new Error(
        `A recipe recording is already in progress for pool=${other}; finish or abort it before starting another.`,
      );
    }
    const session = this.#sessions.getSession(slug);
    // Checked before anything is subscribed to, so a refused start leaves nothing behind.
    if (!session.site.isShown) throw new Error('Pool view not initialized; sign in to the pool first.');
    const id = randomUUID();
    const navigations: string[] = [];
    // #tearDown releases these together. Each abort carries the id of this recording, so a late
    // event cannot end another one.
    const subscriptions = [
      session.site.on('load', (view, url) => {
        // Loads in other views do not count, and an address that comes twice in a row is kept
        // once: A, A, B, A becomes A, B, A.
        if (view === session.view && navigations.at(-1) !== url) navigations.push(url);
      }),
      session.site.on('window-closed', () => this.abortRecording(id)),
      // A page that loads anew has forgotten it, and the site would wait for clicks that nobody asks for.
      getMainWindow()?.on('navigate', () => this.abortRecording(id)) ?? (() => {}),
    ];
    const recording = {
      id,
      session,
      startedAt: Date.now(),
      steps: new Map(),
      variants: [],
      navigations,
      subscriptions,
    };
    this.#active = { ...recording, areVariantsDone: false };
    logger.info(`[dj-pools] RecipeRecorder: started recording id=${id} slug=${slug}`);
    return { recordingId: id, homepageUrl: session.pool.recipe.homepageUrl };
  }

  /** Answers when the user has done the step. A step that was skipped or called off meanwhile says so. */
  async captureStep(id: string, stepIndex: number, stepKind: StepKind, isRightFile = false): Promise<RecordedStep> {
    const recording = this.#require(id);
    const { session } = recording;
    // Comes before the check of the order, so that during the loop any step gets this message
    // instead of one about the step expected.
    if (expectedStepOf(recording) === VARIANT_LOOP_STEP)
      throw new Error(
        `Cannot capture step ${stepIndex}: variant-tagging loop is active. Use captureVariant / finishVariants while the loop owns recording state.`,
      );
    const hint = 'is not a captureStep slot in the new flow (use captureVariant / finishVariants for the variant loop)';
    this.#checkStep(recording, stepIndex, stepKind, hint);
    this.#refuseSecond(recording, `Cannot start step ${stepIndex}`);

    // Nothing is awaited between the check above and this line, so of two calls made together only
    // the first gets a capture.
    const inFlight = this.#begin(recording, stepIndex);
    try {
      const step = await captureStepOf(stepKind, { session, stepIndex, signal: inFlight.stop.signal });
      // A capture may still bring a step after it was called off. That step must not be stored,
      // because a skip or a redo has already decided what the map holds.
      if (inFlight.stop.signal.aborted) return await this.#answerCancelled(session, inFlight, stepKind);
      if (stepKind === 'confirm') step.confirmedCorrectFile = isRightFile;
      return this.#store(recording, step);
    } catch (error) {
      if (!inFlight.stop.signal.aborted) throw error;
      return await this.#answerCancelled(session, inFlight, stepKind);
    } finally {
      // A cancel has already cleared this, and another capture may have taken the place since.
      // Only its own entry may be removed.
      if (recording.inFlight === inFlight) recording.inFlight = undefined;
      // Lets a #cancel that waits for this capture go on, however the capture came to its end.
      inFlight.end();
    }
  }

  /** Answers when the user has clicked a download, or the preview that goes with one. */
  async captureVariant(
    id: string,
    { tag, linkedVariantId }: { tag: string; linkedVariantId?: string },
  ): Promise<{ variantId: string; step: RecordedStep }> {
    const recording = this.#require(id);
    const { session } = recording;
    if (expectedStepOf(recording) !== VARIANT_LOOP_STEP)
      throw new Error('Variant-tagging loop is not active. Complete steps 1..4 first.');
    this.#refuseSecond(recording, 'Cannot start variant capture');
    // Looked up before the capture begins, so an unknown variant, or one that has its preview, is
    // refused with nothing left in flight.
    const linked = linkedVariantId === undefined ? undefined : this.#requireVariant(recording, linkedVariantId);

    const inFlight = this.#begin(recording, VARIANT_LOOP_STEP);
    try {
      const kind: StepCapture = linked ? 'tag-preview' : 'tag-download';
      const options = { session, stepIndex: VARIANT_LOOP_STEP, signal: inFlight.stop.signal };
      const step = this.#withNavigations(recording, await captureStepOf(kind, options));
      // A variant that is called off ends in an error, unlike a step, which answers with a record
      // marked as cancelled.
      if (inFlight.stop.signal.aborted) throw new StoppedError();
      // A preview is added to the variant it belongs to, which keeps its id and tag; the tag given
      // with the call is then unused. Only a download makes a new entry.
      if (linked) linked.previewStep = step;
      const variant = linked ?? { id: randomUUID(), tag, downloadStep: step };
      if (!linked) recording.variants.push(variant);
      return { variantId: variant.id, step };
    } catch (error) {
      throw inFlight.stop.signal.aborted ? new StoppedError() : error;
    } finally {
      if (recording.inFlight === inFlight) recording.inFlight = undefined;
      inFlight.end();
    }
  }

  /** Yields what was being waited for. */
  async cancelInFlight(id: string): Promise<{ stepIndex: number } | undefined> {
    return this.#cancel(this.#require(id));
  }

  finishVariants(id: string): void {
    const recording = this.#require(id);
    if (expectedStepOf(recording) !== VARIANT_LOOP_STEP)
      throw new Error('Variant-tagging loop is not active; cannot finish it.');
    if (recording.inFlight) throw new Error('Cannot finish variants while a capture is in flight.');
    // Moves the expected step from 5 to 6. No variant is needed for that.
    recording.areVariantsDone = true;
  }

  /** The variants stay. */
  reopenVariants(id: string): void {
    const recording = this.#require(id);
    if (recording.inFlight) throw new Error('Cannot reopen variants while a capture is in flight.');
    // The expected step is 5 again as long as steps 1 to 4 are there. A stored step 6 is kept as
    // well.
    recording.areVariantsDone = false;
  }

  async recordSkip(id: string, stepIndex: number, stepKind: StepKind): Promise<RecordedStep> {
    const recording = this.#require(id);
    const { session, inFlight } = recording;
    // A skip is allowed when nothing is waited for, or when it is this very step that is.
    if (inFlight && inFlight.stepIndex !== stepIndex) this.#refuseSecond(recording, `Cannot skip step ${stepIndex}`);
    this.#checkStep(recording, stepIndex, stepKind, 'is not a skippable slot in the new flow');
    // The capture keeps running during this await and may store the step meanwhile, so the map has
    // to be looked at after it.
    const place = await whereabouts(session);
    // The user was faster.
    const done = recording.steps.get(stepIndex);
    if (done) return done;
    const step = this.#store(recording, { stepIndex, stepKind, ...place, skipped: true });
    if (inFlight) {
      // Set before the abort, because the waiting captureStep reads it when it is called off and
      // then answers with this same record.
      inFlight.skippedStep = step;
      await this.#cancel(recording);
    }
    return step;
  }

  /**
   * Drops a step so that it is recorded once more. While a later one is being waited for, all from this one on go: the user
   * is about to take another way.
   */
  async redoStep(id: string, stepIndex: number): Promise<{ cancelledInFlightStep: number | null }> {
    const recording = this.#require(id);
    if (stepIndex < 1 || stepIndex > FINAL_STEP)
      throw new Error(`Invalid stepIndex ${stepIndex} for redoStep; expected 1..${FINAL_STEP}.`);
    // Refused before anything is cancelled, so the capture goes on undisturbed.
    if (recording.inFlight?.stepIndex === stepIndex)
      throw new Error(
        `Cannot redo step ${stepIndex} while it is the step currently being captured. Click in the pool view to settle the active step or cancel the recording.`,
      );
    const cancelled = await this.#cancel(recording);
    // With 1, 2 and 3 stored and 4 waited for, a redo of 2 leaves only 1. With 1 to 4 stored and
    // nothing waited for, it leaves 1, 3 and 4. A variant being waited for counts as a later step
    // too, but variants already captured stay.
    for (const step of [...recording.steps.keys()]) {
      if (step === stepIndex || (cancelled && step > stepIndex)) recording.steps.delete(step);
    }
    logger.info(`[dj-pools] RecipeRecorder: redoStep ${stepIndex} for recording=${id}`);
    return { cancelledInFlightStep: cancelled?.stepIndex ?? null };
  }

  finishRecording(id: string): RecipeRecording {
    const { session, startedAt, steps: stored, variants } = this.#require(id);
    // A map keeps the order of insertion, so a step that was done again would otherwise stand
    // last: 1, 3, 4, 2.
    const steps = [...stored.values()].sort((one, other) => one.stepIndex - other.stepIndex);
    // Thrown while the recording is still active, so the user can go on and finish later.
    if (steps.length < MIN_FINISHED_STEPS)
      throw new Error(`Cannot finish recording: only ${steps.length} of ${MIN_FINISHED_STEPS} steps captured.`);
    const { slug, displayName } = session.pool;
    // The text of the search belongs to step 3. Where that was skipped or has no text, the
    // recording comes without a query.
    const capturedQuery = stored.get(3)?.capturedQuery;
    const durationMs = Date.now() - startedAt;
    this.#tearDown();
    logger.info(`[dj-pools] RecipeRecorder: finished recording id=${id} slug=${slug} durationMs=${durationMs}`);
    return {
      recordingId: id,
      slug,
      displayName,
      capturedAt: new Date(startedAt).toISOString(),
      durationMs,
      ...(capturedQuery && { capturedQuery }),
      steps,
      ...(variants.length > 0 && { variants }),
    };
  }

  /** Any other id than that of the running recording is none to end. */
  abortRecording(id: string): void {
    if (this.#active?.id !== id) return;
    logger.info(`[dj-pools] RecipeRecorder: aborted recording id=${id} slug=${this.#active.session.pool.slug}`);
    this.#tearDown();
  }

  #tearDown(): void {
    const recording = this.#active;
    // Detached first, so that from here on a call with the old id is refused.
    this.#active = undefined;
    if (!recording) return;
    for (const unsubscribe of recording.subscriptions) unsubscribe();
    // Runs as far as the abort before this method returns. Nobody waits for the capture to run
    // out, since finishing and aborting are synchronous.
    void this.#cancel(recording);
  }

  #require(id: string): ActiveRecording {
    if (!this.#active) throw new Error('No recording in progress.');
    if (this.#active.id !== id) throw new Error(`Recording id mismatch: expected ${this.#active.id}, got ${id}.`);
    return this.#active;
  }

  #requireVariant({ variants }: ActiveRecording, variantId: string): CapturedVariant {
    const variant = variants.find((candidate) => candidate.id === variantId);
    if (!variant) throw new Error(`Unknown linkedVariantId ${variantId}: no matching captured variant.`);
    if (variant.previewStep) throw new Error(`Variant ${variantId} already has a captured preview.`);
    return variant;
  }

  /**
   * Checks the order first, then that the place has a kind at all, then that the caller means the
   * same kind. The hint completes the message for a place without one.
   */
  #checkStep(recording: ActiveRecording, stepIndex: number, stepKind: StepKind, hint: string): void {
    const expected = expectedStepOf(recording);
    if (stepIndex !== expected) throw new Error(`Step ${stepIndex} captured out of order; expected step ${expected}.`);
    const kind = RECORDER_STEP_KINDS[stepIndex];
    if (!kind) throw new Error(`Step ${stepIndex} ${hint}.`);
    if (kind !== stepKind) throw new Error(`Step ${stepIndex} kind mismatch: expected ${kind}, got ${stepKind}.`);
  }

  #refuseSecond({ inFlight }: ActiveRecording, what: string): void {
    if (inFlight) throw new Error(`${what}: a capture is already in flight for step ${inFlight.stepIndex}.`);
  }

  #begin(recording: ActiveRecording, stepIndex: number): CaptureInFlight {
    let end = () => {};
    // The function given to a promise runs at once, so end is already the real resolver when it is
    // put into the handle below.
    const hasEnded = new Promise<void>((resolve) => {
      end = resolve;
    });
    recording.inFlight = { stepIndex, stop: new AbortController(), hasEnded, end };
    return recording.inFlight;
  }

  /** The next capture can begin when this one has left the page alone. */
  async #cancel(recording: ActiveRecording): Promise<CaptureInFlight | undefined> {
    const { inFlight } = recording;
    if (!inFlight) return undefined;
    // Cleared before the wait, so a second cancel finds nothing more to stop.
    recording.inFlight = undefined;
    inFlight.stop.abort();
    // A capture stuck in a page that no longer answers would otherwise hold up a skip or a redo
    // for good.
    await Promise.race([inFlight.hasEnded, pause(DRAIN_LIMIT_MS)]);
    return inFlight;
  }

  async #answerCancelled(
    session: PoolSession,
    { stepIndex, skippedStep }: CaptureInFlight,
    stepKind: StepKind,
  ): Promise<RecordedStep> {
    // With the window gone there is no page to ask for its whereabouts, so the caller gets an
    // error, even for a step that was skipped.
    if (!session.site.isShown) throw new StoppedError();
    // The cancelled record is only an answer and is not stored, so the step stays missing and is
    // expected again.
    return skippedStep ?? { stepIndex, stepKind, ...(await whereabouts(session)), cancelled: true };
  }

  #store(recording: ActiveRecording, step: RecordedStep): RecordedStep {
    const stored = this.#withNavigations(recording, step);
    recording.steps.set(step.stepIndex, stored);
    return stored;
  }

  #withNavigations({ navigations }: ActiveRecording, step: RecordedStep): RecordedStep {
    // Emptied in place, because the load listener writes to this same array. A new array would
    // miss all later addresses.
    const navigationsObserved = navigations.splice(0);
    return navigationsObserved.length > 0 ? { ...step, navigationsObserved } : step;
  }
}
