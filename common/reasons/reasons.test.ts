/*
 * Guards the merge in `index.ts`, where spreading lets a later table silently replace an equal key
 * of an earlier one.
 */
import { expect, test } from 'vitest';
import { reasons } from '.';

test('no two features know a reason by the same key', () => {
  const tables = import.meta.glob<object>(['./*.ts', '!./index.ts', '!./*.test.ts'], {
    eager: true,
    import: 'default',
  });
  const keys = Object.values(tables).flatMap(Object.keys);
  // A key in two tables stands twice on the left but once on the right. A table that `index.ts`
  // does not spread fails here too.
  expect(keys.toSorted()).toEqual(Object.keys(reasons).toSorted());
});
