/**
 * Numbers the six steps of a recording and names the states that a step and the whole wizard can
 * be in.
 */
export const STEPS = [1, 2, 3, 4, 5, 6] as const;
export type Step = (typeof STEPS)[number];

export const RESULT_STEP = 4;
export const TAGGING_STEP = 5;
export const REVIEW_STEP = 6;

export type StepStatus = 'pending' | 'in-progress' | 'completed' | 'skipped' | 'errored';
/** The first two are the user's part. */
export type StageView = 'steps' | 'tag-downloads' | 'authoring' | 'validating' | 'done';
