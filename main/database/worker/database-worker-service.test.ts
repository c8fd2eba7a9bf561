/*
 * Tests the service with real threads on a real database file. Each test gets a fresh, migrated
 * library that is open both here and in the service, so one side can check what the other wrote.
 * The service is closed before the library, whose `close` removes the folder.
 */
import { writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isWine } from '../../../tests/wine';
import { openTestDatabase } from '../testing';
import { DatabaseWorkerService } from './database-worker-service';

let library: ReturnType<typeof openTestDatabase>;
let worker: DatabaseWorkerService;
beforeEach(async () => {
  library = openTestDatabase();
  // With a write-ahead log, readers and a writer do not block each other, which the test of the
  // long read depends on.
  library.handle.pragma('journal_mode = WAL');
  worker = new DatabaseWorkerService();
  await worker.initialize(library.path);
});
afterEach(async () => {
  await worker.close();
  library.close();
});

// What stands in for the driver there cannot tell.
test.skipIf(isWine)('sends a statement where it belongs by what it does, not by its first word', async () => {
  // Both this read and the insert below begin with WITH, and `replace` here is a function, not the
  // statement of that name.
  const rename = "WITH old AS (SELECT 'Club' AS name) SELECT replace(name, 'Cl', 'P') AS name FROM old";
  expect(await worker.query(rename)).toEqual([{ name: 'Pub' }]);
  const insert = 'WITH new AS (SELECT ? AS name) INSERT INTO venues (name) SELECT name FROM new';
  expect(await worker.query(insert, ['Cellar'])).toEqual([]);
  expect(await worker.query('INSERT INTO venues (name) VALUES (?) RETURNING name', ['Roof'])).toEqual([
    { name: 'Roof' },
  ]);
  // Two changes, because both Cellar and Roof are there by now.
  expect(await worker.run('UPDATE venues SET city = ?', ['Lyon'])).toMatchObject({ changes: 2 });
  expect(library.query('SELECT name, city FROM venues')).toEqual([
    { name: 'Cellar', city: 'Lyon' },
    { name: 'Roof', city: 'Lyon' },
  ]);
});

test('a transaction leaves all of its work or none', async () => {
  const insert = (name: string | null) => ({ sql: 'INSERT INTO venues (name) VALUES (?)', params: [name] });
  // The first insert is valid and the second breaks the NOT NULL rule, so an empty table
  // afterwards proves that the first was undone.
  await expect(worker.transaction([insert('Cellar'), insert(null)])).rejects.toThrow('NOT NULL constraint failed');
  expect(await worker.query('SELECT * FROM venues')).toEqual([]);
  expect(await worker.transaction([insert('Cellar'), insert('Roof')])).toHaveLength(2);
});

test('a long read holds up neither writes nor other reads', async () => {
  const finished: string[] = [];
  const count =
    'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3000000) SELECT count(*) FROM n';
  await Promise.all([
    worker.query(count).then(() => finished.push('long read')),
    worker.run("INSERT INTO venues (name) VALUES ('Cellar')").then(() => finished.push('write')),
    worker.query('SELECT 1').then(() => finished.push('read')),
  ]);
  // Only the last place is checked, as the write and the short read may finish in either order.
  expect(finished.at(-1)).toBe('long read');
});

test('a big answer comes as JSON, a part for each set of parameters', async () => {
  library.run("INSERT INTO venues (name) VALUES ('Kuppel'), ('Über ''Nacht''')");
  // Ü sorts after all ASCII letters and K before L, so 'L' finds one venue and 'A' finds both.
  const { parts } = await worker.queryJson("SELECT json_object('name', name) FROM venues WHERE name > ?", ['L'], ['A']);
  const texts = (await Promise.all(parts)).map((part) => new TextDecoder().decode(part));
  expect(texts.map((text) => JSON.parse(text))).toEqual([
    [{ name: "Über 'Nacht'" }],
    [{ name: 'Kuppel' }, { name: "Über 'Nacht'" }],
  ]);
});

test('a thread that dies rejects who waits for it, and the next request starts another', async () => {
  const script = join(dirname(library.path), 'mortal.mjs');
  // This script answers with the SQL text it was sent, or ends its thread with code 3 on "die". It
  // lies in the library's folder and is removed with it.
  writeFileSync(
    script,
    `import { parentPort } from 'node:worker_threads';
    parentPort.on('message', ({ id, args: [statement] }) => {
      if (statement.sql === 'die') process.exit(3);
      parentPort.postMessage({ id, result: statement.sql });
    });`,
  );
  const mortal = new DatabaseWorkerService(script);
  await mortal.initialize(library.path);
  // "first" is answered before the thread ends, while "behind" is still queued and must be
  // rejected along with "die".
  const outcomes = await Promise.allSettled([mortal.run('first'), mortal.run('die'), mortal.run('behind')]);
  const death = {
    status: 'rejected',
    reason: expect.objectContaining({ message: 'Database worker exited with code 3' }),
  };
  expect(outcomes).toEqual([{ status: 'fulfilled', value: 'first' }, death, death]);
  expect(await mortal.run('next')).toBe('next');
  // Ends the second thread too; the rejection is expected and ignored.
  await mortal.run('die').catch(() => undefined);
});

test('refuses requests while it knows no library, and tells why one cannot be opened', async () => {
  const other = new DatabaseWorkerService();
  expect(other.isReady()).toBe(false);
  await expect(other.query('SELECT 1')).rejects.toThrow('DatabaseWorkerService not initialized');
  // Only the prefix is compared, since the reason after it comes from below the service.
  await expect(other.initialize('/nowhere/harbenlow.db')).rejects.toThrow(/^Database initialization failed: /);
});
