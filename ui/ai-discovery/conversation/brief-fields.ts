import type { MessageKey } from '../../locales/locale';

/** What to say under a question about this part of the brief when the service gives no hint. */
const BRIEF_FIELD_HINTS: Record<string, MessageKey> = {
  occasion: 'ai.hint.occasion',
  duration_minutes: 'ai.hint.duration',
  flow_shape: 'ai.hint.flow',
  context_tags: 'ai.hint.context',
  genre_blend: 'ai.hint.genres',
  mood_modifier: 'ai.hint.mood',
  recognition: 'ai.hint.recognition',
  era_band: 'ai.hint.era',
  inspiration_tracks: 'ai.hint.inspiration',
  hard_filters: 'ai.hint.filters',
};

const BRIEF_SKIP_LABELS: Record<string, MessageKey> = {
  occasion: 'ai.skip.occasion',
  flow_shape: 'ai.skip.flow',
  context_tags: 'ai.skip',
  genre_blend: 'ai.skip.genres',
  mood_modifier: 'ai.skip.mood',
  recognition: 'ai.skip.recognition',
  era_band: 'ai.skip.era',
  inspiration_tracks: 'ai.skip',
  hard_filters: 'ai.skip.filters',
};

/** What the service takes for "any will do". */
const BRIEF_SKIP_VALUES: Record<string, string> = {
  occasion: 'open',
  flow_shape: 'open',
  context_tags: 'open',
  genre_blend: 'mix',
  mood_modifier: 'open',
  recognition: 'mix',
  era_band: 'any era',
  inspiration_tracks: 'skip',
  hard_filters: 'no filters',
};

const find = <Value>(table: Record<string, Value>, field: string | null | undefined): Value | undefined =>
  field && Object.hasOwn(table, field) ? table[field] : undefined;

export function hintOf(field: string | null | undefined): MessageKey {
  return find(BRIEF_FIELD_HINTS, field) ?? 'ai.hint';
}

export interface SkipChip {
  label: MessageKey;
  value: string;
}

/** Answers the question in one click, where anything will do. */
export function skipChipOf(field: string | null | undefined): SkipChip | undefined {
  const [label, value] = [find(BRIEF_SKIP_LABELS, field), find(BRIEF_SKIP_VALUES, field)];
  return label && value ? { label, value } : undefined;
}
