/*
 * Tests the requests to the events service from end to end: they enter through the test shell, and
 * a small local HTTP server stands in for the service. The tests share that server, so each sets
 * `answer` before it asks and reads from `reached` what arrived. Both are reset before each test.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { setAuthenticated } from '../shell/requests';
import { setupBrivoraHandlers } from './brivora-handlers';

const shell = installTestShell();
let reached: string[] = [];
let answer = { status: 200, headers: {}, body: '{}' };
const service = createServer((request, response) => {
  // Method, path and token go into one string, so a single comparison covers all three.
  reached.push(`${request.method} ${request.url} ${request.headers.authorization}`);
  response.writeHead(answer.status, answer.headers).end(answer.body);
});

beforeAll(async () => {
  // Port 0 lets the system choose a free port.
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve));
  // The slash at the end is there to be cut: `/events` has to arrive as `/v1/events`, not
  // `/v1//events`.
  vi.stubEnv('BRIVORA_API_BASE_URL', `${origin()}/v1/`);
  setupBrivoraHandlers();
  setAuthenticated(true);
});
beforeEach(() => {
  reached = [];
  answer = { status: 200, headers: {}, body: '{}' };
});
afterAll(() => void service.close());

/**
 * A function, because the port is known only once the server listens.
 */
const origin = () => `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
const read = (path: string, request = {}) => shell.invoke('brivora:fetch', { path, accessToken: 'token', ...request });

// The lower-case `get` also shows that the method is put into capitals, and `%2F` that a path is
// decoded for the check alone and sent as it was written.
test.each([
  ['/events?page=1&per_page=50', 'GET /v1/events?page=1&per_page=50 Bearer token'],
  ['/music/plans/a%2Fb/requests', 'GET /v1/music/plans/a%2Fb/requests Bearer token'],
])('reads %j', async (path, request) => {
  expect(await read(path, { method: 'get' })).toEqual({});
  expect(reached).toEqual([request]);
});

// The rows with a tab or line break pass the check of the text, as `.\t.` is not `..`. The URL
// parser then drops these characters: `/events/.\n./users` becomes `/v1/users`, which the second
// check refuses. With two such steps the address leaves `/v1/` altogether and is checked as `/`.
test.each([
  ['//elsewhere.example/events', 'must be a relative path'],
  ['https://elsewhere.example/events', 'must be a relative path'],
  ['/events/%E0%A4%A', 'not a valid URL component'],
  ['/events/../users', 'must not contain ".." segments'],
  ['/events/%2e%2e/users', 'must not contain ".." segments'],
  ['/events\\..\\users', 'must not contain ".." segments'],
  ['/users/1', 'root "/users" is not'],
  ['/', 'root "/" is not'],
  ['/events/.\t./.\t./users', 'is not in the IPC allowlist'],
  ['/events/.\n./users', 'root "/users" is not'],
  ['/events/.\t./.\t./.\t./v1', 'is not in the IPC allowlist'],
  ['/events%2F.\t.%2Fusers', 'must not contain ".." segments'],
  ['/events%2F..?', 'must not contain ".." segments'],
])('lets nothing of %j out', async (path, reason) => {
  await expect(read(path)).rejects.toThrow(reason);
  expect(reached).toEqual([]);
});

test('only reads, and only with a token', async () => {
  await expect(read('/events', { method: 'post' })).rejects.toThrow('Brivora method POST is not allowed');
  await expect(read('/events', { accessToken: '' })).rejects.toThrow('Brivora access token is required');
  expect(reached).toEqual([]);
});

// In turn: the service's own message, a text of 300 characters cut to 200, an empty message that
// gives way to the whole text, a quoted token blotted out, and a missing scope added at the end.
test.each([
  [404, {}, '{"message":"No such event"}', 'Brivora API 404: No such event'],
  [502, {}, 'x'.repeat(300), `Brivora API 502: ${'x'.repeat(200)}…`],
  [500, {}, '{"message":""}', 'Brivora API 500: {"message":""}'],
  [401, {}, '{"message":"No such session: s3cret"}', 'Brivora API 401: No such session: …'],
  [
    403,
    { 'www-authenticate': 'Bearer error="insufficient_scope", scope="music.read"' },
    '{"message":"Forbidden"}',
    'Brivora API 403: Forbidden (requires scope: music.read)',
  ],
])('tells a refusal with status %i in the words of the service', async (status, headers, body, message) => {
  answer = { status, headers, body };
  // An error object is compared by its whole message, where a string would match a part of it.
  await expect(read('/events', { accessToken: 's3cret' })).rejects.toThrow(new Error(message));
});

test('says that it cannot read what is no answer of the service', async () => {
  answer.body = '<html>Sign in to this network</html>';
  await expect(read('/events')).rejects.toThrow('Brivora sent an answer that');
});

test('gives the photos that the service keeps their whole address', async () => {
  const photo = (photoUrl: string) => ({ contact: { photoUrl } });
  answer.body = JSON.stringify({ data: [photo('/v1/storage/a.jpg'), photo('https://photos.example/b.jpg')] });
  const data = [photo(`${origin()}/v1/storage/a.jpg`), photo('https://photos.example/b.jpg')];
  expect(await read('/events')).toEqual({ data });
});

test('says that the service cannot be reached when its answer breaks off', async () => {
  // The header promises 100 bytes and only 2 come. So `fetch` itself succeeds, and reading the
  // body fails.
  answer = { status: 200, headers: { 'Content-Length': '100', Connection: 'close' }, body: '{}' };
  await expect(read('/events')).rejects.toMatchObject({ reason: { key: 'brivora-unreachable' } });
});
