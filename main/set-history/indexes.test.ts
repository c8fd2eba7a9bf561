import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestDatabase } from '../database/testing';
import { TRACK_FACTS } from './track-facts';
import { ALL_PLAYS, kindsParam } from './window-plays';

let library: ReturnType<typeof openTestDatabase>;
beforeAll(() => {
  library = openTestDatabase();
});
afterAll(() => library.close());

// An expression that is written differently than in its index is looked up in the rows, which takes ten times as long.
test.each([
  ['facts of tracks', TRACK_FACTS, 'facts', []],
  ['plays of sets', ALL_PLAYS, 'plays', [kindsParam()]],
])('the %s are read from their index alone', (_what, tables, name, params) => {
  const plan = library.query<{ detail: string }>(`EXPLAIN QUERY PLAN WITH ${tables} SELECT * FROM ${name}`, params);
  expect(plan.map(({ detail }) => detail).join()).toContain('USING COVERING INDEX idx_');
});
