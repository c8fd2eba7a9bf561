import type { PoolSearchVariant, SearchSubmitStrategy } from './dj-pool-recipes';
import type { PoolRequest } from './dj-pools';

/** Nearly every record pool has songs of this artist, so that a test search for them should find some. */
export const WIDELY_STOCKED_ARTIST: string = import.meta.env.VITE_POOL_TEST_ARTIST || 'Drake';

/** How the application is taught a record pool. Only development builds answer these. */
export interface PoolAuthoringRequests {
  // A recording: the user searches the site once by hand
  'dj:pools:start-recording': (request: PoolRequest) => { recordingId: string; homepageUrl: string };
  /** Answers when the user has done it on the site. */
  'dj:pools:capture-step': (request: RecordingStep & { confirmedCorrectFile?: boolean }) => RecordedStep;
  'dj:pools:skip-step': (request: RecordingStep) => RecordedStep;
  /** Answers which later step was being waited for. That one is recorded anew as well. */
  'dj:pools:redo-step': (request: RecordingRequest & { stepIndex: number }) => { cancelledInFlightStep: number | null };
  'dj:pools:capture-variant': (
    request: RecordingRequest & { tag: string; captureKind: 'download' | 'preview'; linkedVariantId?: string },
  ) => { variantId: string; step: RecordedStep };
  'dj:pools:cancel-variant-capture': (request: RecordingRequest) => { cancelled: boolean };
  'dj:pools:finish-variants': (request: RecordingRequest) => void;
  'dj:pools:reopen-variants': (request: RecordingRequest) => void;
  'dj:pools:finish-recording': (request: RecordingRequest) => RecipeRecording;
  'dj:pools:abort-recording': (request: RecordingRequest) => void;
  'dj:pools:mark-recipe-recorded': (request: PoolRequest) => void;
  // A recipe made from pictures of the site's pages
  'dj:pools:builder:capture-stage': (request: PoolRequest & { stage: BuilderStage }) => StageCapture;
  /** Answers when the user has clicked the right song on the site. */
  'dj:pools:builder:teach-arm': (request: PoolRequest & GuessedRow & { words: TeachWords }) => TeachCapture;
  /** Also ends whatever else the builder does on the site. */
  'dj:pools:builder:teach-cancel': (request: PoolRequest) => void;
  // Trying a recipe on the site
  'dj:pools:validate-recipe': (request: PoolRequest & AuthoredRecipe & { query: string }) => RecipeValidationResult;
  'dj:pools:builder:validate-preview': (
    request: PoolRequest & AuthoredRecipe & { query: string; homepageUrl?: string },
  ) => PreviewValidationResult;
}

export interface PoolAuthoringEvents {
  'dj:pools:wizard:step-observed': RecordingStep & { captureSucceeded: boolean };
}

interface RecordingRequest {
  recordingId: string;
}

export interface RecordingStep extends RecordingRequest {
  stepIndex: number;
  stepKind: StepKind;
}

export type StepKind = 'navigate' | 'click-search' | 'submit-search' | 'click-result' | 'confirm';

/** The steps of a recording. In the fifth, the user clicks as many downloads as they like. */
export const RECORDER_STEP_KINDS: Partial<Record<number, StepKind>> = {
  1: 'navigate',
  2: 'click-search',
  3: 'submit-search',
  4: 'click-result',
  6: 'confirm',
};

/** An element of a page, with as much of it as the cloud needs to find it again. */
export interface SerializedElement {
  tagName: string;
  attrs: Record<string, string>;
  textContent: string;
  outerHTML: string;
  cssPath: string;
  boundingRect: { x: number; y: number; width: number; height: number };
  /** The HTML was longer. */
  truncated: boolean;
}

/** What the user acted on. */
export interface ObservedElement {
  /** Only a preview can begin without a click. */
  target: SerializedElement | null;
  /** The nearest first. */
  parents: SerializedElement[];
  siblings: SerializedElement[];
}

export interface RecordedStep extends Partial<ObservedElement> {
  stepIndex: number;
  stepKind: StepKind | 'tag-download' | 'tag-preview';
  url: string;
  pageTitle: string;
  /** Empty when there was none to be had. */
  screenshotPngBase64?: string;
  /** The pages that the user went through since the step before. */
  navigationsObserved?: string[];
  submitStrategy?: SearchSubmitStrategy;
  capturedQuery?: string;
  capturedPreviewUrl?: string;
  previewUrlAttribute?: string;
  previewSelectorHint?: string;
  previewInitiatorStack?: string;
  confirmedCorrectFile?: boolean;
  skipped?: true;
  /** Another step is recorded first. */
  cancelled?: true;
}

export interface CapturedVariant {
  id: string;
  /** As the user calls it: "Clean Edit". */
  tag: string;
  downloadStep: RecordedStep;
  previewStep?: RecordedStep;
}

export interface RecipeRecording {
  recordingId: string;
  slug: string;
  displayName: string;
  capturedAt: string;
  durationMs: number;
  /** What the user searched for. */
  capturedQuery?: string;
  steps: RecordedStep[];
  variants?: CapturedVariant[];
}

/** As the cloud's author writes it. Nothing of it is certain. */
export interface AuthoredRecipe {
  selectors?: Record<string, unknown> | null;
  extractionSchema?: Record<string, unknown> | null;
}

export interface RecipeValidationResult {
  ok: boolean;
  failedStep?: number;
  foundVariantCount?: number;
}

export type BuilderStage = 'login' | 'post-login' | 'search-typed' | 'results';

export interface StageCapture {
  stage: BuilderStage;
  url: string;
  htmlCleaned: string;
  screenshotPngBase64: string;
}

/** The result that the application took for the song, to be outlined on the site. */
export interface GuessedRow {
  guessRowSelector: string;
  guessRowIndex: number;
}

/** What the site shows meanwhile, in the window's language. */
export interface TeachWords {
  pickedThis: string;
  clickRight: string;
}

export interface VariantCell {
  cellIndex: number;
  cellText: string;
}

/** The song that the user has pointed at. */
export interface TaughtExample extends ObservedElement {
  candidateRow: Pick<SerializedElement, 'outerHTML' | 'cssPath'>;
  /** From the row to what was clicked. */
  rowRelativeCssPath: string;
  peerEvidence: { count: number; samples: SerializedElement[] };
  variant: { detectedVariantCells: VariantCell[]; clickedVariantCellIndex: number };
  resultsHtmlCleaned: string;
  screenshotPngBase64: string;
}

export interface TeachCapture {
  taughtExample: TaughtExample;
  resultsStage: StageCapture;
}

/** Shares lie between 0 and 1. */
export interface FieldStats {
  rowCount: number;
  /** Rows of the page: each can hold several versions. */
  trackCount: number;
  titleFilledRatio: number;
  artistFilledRatio: number;
  distinctTitleRatio: number;
}

export type ResultsAssertion = 'rowCount' | 'titleFilledRatio' | 'distinctTitleRatio' | 'artistFilledRatio';

export interface ResultsEvaluation {
  verdict: 'verified' | 'partial' | 'unverifiable';
  stats: FieldStats;
  failedAssertions: ResultsAssertion[];
}

export type EmptyReason = 'challenge' | 'wrong-page' | 'signed-out' | 'clean-empty';

export interface PreviewValidationResult extends ResultsEvaluation {
  variants: PoolSearchVariant[];
  ok: boolean;
  /** Why nothing came back. */
  emptyReason?: EmptyReason;
}
