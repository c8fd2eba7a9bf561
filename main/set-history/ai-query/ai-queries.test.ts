/*
 * Asks the AI query request against a test library of thirty tracks and checks both halves of the
 * path: which SQL is refused and why, and how accepted SQL is bounded in rows, size and time. The
 * tests share one database, which is filled once, since the queries only read. Requests go through
 * the same channel as the window's, so the messages compared here are the ones a caller sees.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestHistory, type TestHistory } from '../testing';
import { AI_QUERY_ALLOWED_TABLES } from './safe-sql';

let history: TestHistory;
beforeAll(async () => {
  history = await openTestHistory();
  // Thirty is more than the row limit of 20 used below and more than the inner limit of 25, so
  // that a cut shows in the row count.
  for (let id = 1; id <= 30; id += 1) history.addTrack(id, { title: `Song ${id}`, genre: ['House'] });
});
afterAll(() => history.close());

const run = (sql: string, options = {}) => history.ask('set-history:ai-run-query', { sql, ...options });
/**
 * Expects the name in lower case, as the check lowers the whole query before it looks for tables.
 */
const otherTable = (name: string) =>
  `Table "${name}" is not on the allowed list. Allowed: ${AI_QUERY_ALLOWED_TABLES.join(', ')}.`;

test.each([
  ['  ', 'Empty SQL.'],
  ["SELECT '--' FROM tracks", 'SQL comments are not allowed.'],
  ['SELECT 1; SELECT 2', 'Multiple statements are not allowed; use one SELECT.'],
  ["SELECT 'delete' FROM tracks", 'Only SELECT statements are allowed.'],
  ['VALUES (1)', 'Query must start with SELECT or WITH.'],
  ['SELECT * FROM dj_sets', otherTable('dj_sets')],
  ['SELECT * FROM tracks AS t, dj_sets', otherTable('dj_sets')],
  ['SELECT * FROM tracks JOIN venues ON 1, elsewhere', otherTable('elsewhere')],
  ["SELECT * FROM json_each('[1]')", otherTable('json_each')],
  ['SELECT * FROM (dj_pool_credentials)', otherTable('dj_pool_credentials')],
  ['SELECT * FROM"DJ_Pool_Credentials"', otherTable('dj_pool_credentials')],
  ["SELECT *, 'dj_pool_credentials as (' FROM dj_pool_credentials", otherTable('dj_pool_credentials')],
  ['WITH main AS (SELECT 1) SELECT * FROM main.dj_pool_credentials', otherTable('dj_pool_credentials')],
  ['SELECT * FROM (sqlite_schema)', otherTable('sqlite_schema')],
  ['SELECT * FROM (dbstat)', otherTable('dbstat')],
  ["SELECT * FROM tracks, pragma_table_info('tracks')", otherTable('pragma_table_info')],
])('refuses %s', async (sql, rejectedReason) => {
  // A refusal is a normal answer with a reason, not a rejected promise.
  const nothing = { ok: false, rows: [], rowCount: 0, truncated: false, ms: 0 };
  expect(await run(sql)).toEqual({ ...nothing, rejectedReason });
});

test.each([
  ['SELECT id FROM tracks ; ', 'SELECT id FROM tracks LIMIT 20', 20],
  ['SELECT id FROM tracks LIMIT 999', 'SELECT id FROM tracks LIMIT 20', 20],
  ['SELECT id FROM tracks limit 10 offset 25', 'SELECT id FROM tracks LIMIT 10 offset 25', 5],
  ['SELECT id FROM tracks LIMIT 0, 100', 'SELECT id FROM tracks LIMIT 0, 100', 20],
  ['SELECT id FROM tracks LIMIT 1*99', 'SELECT id FROM tracks LIMIT 1*99', 20],
  [
    'SELECT (SELECT 1 FROM tracks LIMIT 1), id FROM tracks',
    'SELECT (SELECT 1 FROM tracks LIMIT 1), id FROM tracks LIMIT 20',
    20,
  ],
  [
    'SELECT count(*) FROM (SELECT id FROM tracks LIMIT 25)',
    'SELECT count(*) FROM (SELECT id FROM tracks LIMIT 25) LIMIT 20',
    1,
  ],
  [
    "WITH named AS (SELECT * FROM tracks, json_each(tags, '$.genre')) SELECT * FROM named",
    "WITH named AS (SELECT * FROM tracks, json_each(tags, '$.genre')) SELECT * FROM named LIMIT 20",
    20,
  ],
])('%s is answered with %s', async (sql, finalSql, rowCount) => {
  // With 30 tracks, an offset of 25 leaves 5 rows. A limit such as 1*99 stays in the SQL as
  // written, and the reader stops at 20 instead.
  const result = await run(sql, { maxRows: 20 });
  // Exactly 20 rows count as truncated, because there may be more.
  expect(result).toMatchObject({ ok: true, finalSql, rowCount, truncated: rowCount === 20 });
  expect(result.rows).toHaveLength(rowCount);
});

test('an answer ends before it gets too big to send', async () => {
  // Thirty rows of a million bytes are asked for, far below the default row limit; the answer ends
  // after eight because of its size.
  const { rowCount, truncated } = await run('SELECT zeroblob(1000000) FROM tracks');
  expect([rowCount, truncated]).toEqual([8, true]);
});

test('takes parameters', async () => {
  const { rows } = await run("SELECT tags ->> 'title' AS title FROM tracks WHERE id = ? AND isVideo <> ?", {
    params: [7, true],
  });
  expect(rows).toEqual([{ title: 'Song 7' }]);
});

test('a query that fails or takes too long has no answer', async () => {
  // The anchored pattern makes sure that no detail of the database error gets into the message.
  await expect(run('SELECT nothing FROM tracks')).rejects.toThrow(/^Failed to run query$/);
  // Eight copies of 30 rows make 30^8, about 656 billion combinations, so only the time limit can
  // end it.
  const endless = 'SELECT count(*) FROM tracks a, tracks b, tracks c, tracks d, tracks e, tracks f, tracks g, tracks h';
  const begin = performance.now();
  await expect(run(endless, { timeoutMs: 500 })).rejects.toThrow(/^Failed to run query$/);
  // Ten times the limit leaves room for starting and ending the process on a slow machine.
  expect(performance.now() - begin).toBeLessThan(5000);
});
