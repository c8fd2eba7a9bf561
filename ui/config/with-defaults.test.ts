/*
 * Checks withDefaults case by case: stored values win where their kind fits the default, misfits
 * give way to it, and fields without a default are kept.
 */
import { expect, test } from 'vitest';
import { withDefaults } from './with-defaults';

/**
 * zone is null here, so there is no kind to hold a stored value against, and a string is taken.
 */
const defaults = {
  open: true,
  zone: null as string | null,
  groups: {} as Record<string, boolean>,
  order: ['a'],
  size: 1,
};

test.each<[string, unknown, object]>([
  ['nothing', undefined, defaults],
  ['something else', 'text', defaults],
  ['a part', { open: false }, { ...defaults, open: false }],
  ['more within a part', { groups: { library: false } }, { ...defaults, groups: { library: false } }],
  ['values of other kinds', { open: null, order: {}, groups: [], size: '1' }, defaults],
  ['a value where there is none at first', { zone: 'UTC' }, { ...defaults, zone: 'UTC' }],
  ['what this version does not know', { later: 1 }, { ...defaults, later: 1 }],
])('a stored state with %s', (_name, stored, expected) => expect(withDefaults(defaults, stored)).toEqual(expected));
