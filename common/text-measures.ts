import { partial_ratio, ratio, token_set_ratio, token_sort_ratio } from 'fuzzball';

/** How alike two texts are, from 0 to 100. Who asks has brought them into a form in which they can be compared. */
export type Measure = (one: string, other: string) => number;

const AS_THEY_ARE = { full_process: false };

export const whole: Measure = (one, other) => ratio(one, other, AS_THEY_ARE);
/** A text that holds the other one is the usual case, and the measure itself is slow. */
export const part: Measure = (one, other) =>
  one.includes(other) || other.includes(one) ? 100 : partial_ratio(one, other, AS_THEY_ARE);
/** Whatever the order of their words. */
export const sorted: Measure = (one, other) => token_sort_ratio(one, other, AS_THEY_ARE);
/** By the words that both have. */
export const shared: Measure = (one, other) => token_set_ratio(one, other, AS_THEY_ARE);
