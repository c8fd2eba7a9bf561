/*
 * Drives a real bridge over a WebSocket, with a test database, a test window and a temporary home
 * directory. The tests share all of these and one authenticated client, so their order matters:
 * the last one displaces that client and stops the bridge. Requests go out through `run`, which
 * finds the answer by its id among all messages received so far.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { installTestShell, type TestWindow } from '../../platform/testing';
import { freePort } from '../../tests/application';
import { openTestDatabase } from '../database/testing';
import { logger } from '../logger';
import { DebugBridge } from './debug-bridge';

const home = mkdtempSync(join(tmpdir(), 'harbenlow-home-'));
const tokenFile = join(home, '.harbenlow', 'mcp-bridge.token');
const port = await freePort();

let database: ReturnType<typeof openTestDatabase>;
let window: TestWindow;
let bridge: DebugBridge;
let client: Client;

beforeAll(async () => {
  process.env.HOME = home;
  // The bridge reads the port in its constructor, so it has to be set before one is made.
  process.env.HARBENLOW_BRIDGE_PORT = String(port);
  const shell = installTestShell();
  await logger.initialize();
  database = openTestDatabase();
  // Three rows, on which the expected counts of the query cases below rest.
  database.run("INSERT INTO folders (path) VALUES ('/one'), ('/two'), ('/three')");
  window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
  bridge = new DebugBridge(window);
  client = await connect();
  // The file is there by now, since the bridge writes it as soon as its server listens and the
  // client has connected after that.
  client.send({ type: 'auth', token: readFileSync(tokenFile, 'utf8') });
  // Accepts whatever message comes first, which checks that the greeting precedes any line of the
  // log.
  expect(await client.next(() => true)).toMatchObject({ event: 'connected' });
});

afterAll(() => {
  // After a full run the last test has already stopped the bridge, so stopping has to bear a
  // second call. This one counts when that test was left out or failed early.
  bridge.stop();
  database.close();
  rmSync(home, { recursive: true });
});

type Message = Record<string, unknown>;
type Client = Awaited<ReturnType<typeof connect>>;

async function connect() {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  const messages: Message[] = [];
  // Listens from the start, so that a connection closed before a test asks for it is still
  // noticed. The result is code and reason in one text, such as "4003 Invalid auth".
  const closed = new Promise<string>((resolve) => {
    socket.on('close', (code, reason) => resolve(`${code} ${reason}`));
  });
  socket.on('message', (data) => messages.push(JSON.parse(data.toString())));
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
  return {
    closed,
    send: (message: object | string) => socket.send(typeof message === 'string' ? message : JSON.stringify(message)),
    // Looks through all messages again on each try, so one that came before the call is found too.
    // Messages are not removed: the same condition finds the same first message again. It gives up
    // after 20 seconds.
    next: (fits: (message: Message) => boolean) =>
      vi.waitFor(() => messages.find(fits) ?? Promise.reject(new Error('No such message has come.')), 20_000),
  };
}

let count = 0;

async function run(command: string, params?: object): Promise<Message> {
  // Counts from 1, because the bridge treats an id of 0 as missing.
  const id = ++count;
  client.send({ id, command, params });
  return client.next((message) => message.id === id);
}

test('only who knows the secret of this run gets in', async () => {
  // The mask leaves out the bits for the file type; what remains lets the owner read and write,
  // and nobody else.
  expect(statSync(tokenFile).mode & 0o777).toBe(0o600);
  // Text that cannot be parsed, a wrong secret and a request without a greeting take different
  // ways through the bridge but must end with the same code and reason.
  for (const greeting of ['no json', { type: 'auth', token: 'f'.repeat(64) }, { id: 1, command: 'logs.get' }]) {
    const stranger = await connect();
    stranger.send(greeting);
    expect(await stranger.closed).toBe('4003 Invalid auth');
  }
  // The first client is still answered: strangers who fail to get in do not take its place.
  expect((await run('ipc.listChannels')).data).toMatchObject({ total: 288 });
});

// A text as the third value is the expected error code, an object is a part of the expected data.
// For example, limit 2 on three folders is cut and says so, and a limit of 2500 comes back as
// 1000.
test.each<[string, object, unknown]>([
  ['database.query', { sql: 'SELECT path FROM folders WHERE id > ?', params: [2] }, { count: 1, truncated: false }],
  ['database.query', { sql: 'select path from folders;', limit: 2 }, { count: 2, truncated: true, limit: 2 }],
  ['database.query', { sql: 'SELECT 1 AS one', limit: 2500 }, { rows: [{ one: 1 }], limit: 1000 }],
  ['database.query', { sql: 'PRAGMA table_info(folders)' }, { truncated: false }],
  ['database.query', { sql: 'DELETE FROM folders' }, 'SQL_VALIDATION'],
  ['database.query', { sql: 'WITH x AS (SELECT 1) DELETE FROM folders' }, 'SQL_VALIDATION'],
  ['database.query', { sql: 'PRAGMA journal_mode' }, 'SQL_VALIDATION'],
  ['database.query', { sql: 'PRAGMA table_info = 1' }, 'SQL_VALIDATION'],
  ['database.query', { sql: 'SELECT nothing' }, 'QUERY_ERROR'],
  ['database.describeTable', { table: 'folders; DROP' }, 'INVALID_PARAMS'],
  ['ipc.invoke', { channel: 'no:channel' }, 'UNKNOWN_CHANNEL'],
  ['logs.get', { limit: 0.5 }, 'INVALID_PARAMS'],
  ['logs.other', {}, 'UNKNOWN_COMMAND'],
  ['other.get', {}, 'UNKNOWN_PREFIX'],
])('%s of %j', async (command, params, expected) => {
  const answer = await run(command, params);
  if (typeof expected === 'string') expect(answer).toMatchObject({ success: false, error: { code: expected } });
  else expect(answer).toMatchObject({ success: true, data: expected });
});

test('lines of the log are kept and sent as they come', async () => {
  logger.warn('A volume is slow:', { name: 'USB' });
  window.emit('console', { level: 'error', text: 'A screen failed' });
  await client.next((message) => message.event === 'log');
  // The pattern picks the two lines out of everything else logged so far, and the early date lets
  // all of them through. The list must match in length as well.
  const { data } = await run('logs.get', { pattern: 'volume|screen', since: '2000-01-01' });
  expect(data).toMatchObject({
    entries: [
      { level: 'warn', source: 'main', message: 'A volume is slow: {"name":"USB"}' },
      { level: 'error', source: 'renderer', message: 'A screen failed' },
    ],
  });
  expect((await run('logs.getFile', { lines: 1 })).data).toMatchObject({ count: 1 });
});

test('a script that the page does not finish is answered all the same', async () => {
  // This promise never settles, so only the limit of 20 ms can bring the answer.
  window.runScript = () => new Promise(() => undefined);
  expect(await run('visual.evaluate', { code: 'wait()', timeout_ms: 20 })).toMatchObject({
    error: { code: 'EVAL_ERROR', message: 'Evaluation timed out (renderer may still be executing)' },
  });
});

test('a second run whose port is taken leaves the first one its clients', async () => {
  // Observes the log before the second bridge exists, so that its line about stopping cannot be
  // missed.
  const isStopped = new Promise((resolve) => {
    logger.observe((_level, [line]) => line === '[MCP Bridge] Debug bridge stopped' && resolve(true));
  });
  // Takes the same port from the environment, fails to listen and stops itself without having
  // written a secret.
  new DebugBridge(window);
  await isStopped;
  // The file that remains is the one of the first bridge.
  expect(existsSync(tokenFile)).toBe(true);
});

test('a newer client takes the place of the first, and stopping removes the secret', async () => {
  const newer = await connect();
  newer.send({ type: 'auth', token: readFileSync(tokenFile, 'utf8') });
  expect(await client.closed).toBe('4001 Superseded by newer client');
  bridge.stop();
  expect(existsSync(tokenFile)).toBe(false);
  // Stopping cuts connections without a closing handshake, which the client sees as code 1006.
  expect(await newer.closed).toMatch(/^1006/);
});
