/*
 * Runs a real page server on the loopback interface over a temporary folder of small files. All
 * tests share that one server, so handlers mounted in one test stay for the next. Requests go
 * through real HTTP and WebSocket clients, which puts routing, the secret and the origin check to
 * the test together.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { installTestShell } from '../../platform/testing';
import { isWine } from '../../tests/wine';
import { createLocalServer, type PageServer } from './page-server';

let folder: string;
let server: PageServer;

beforeAll(async () => {
  installTestShell();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-pages-'));
  mkdirSync(join(folder, 'build', 'assets'), { recursive: true });
  // Lies beside the served folder, as the target of the `/../notes.txt` case.
  writeFileSync(join(folder, 'notes.txt'), 'private');
  writeFileSync(join(folder, 'build', 'index.html'), 'entry');
  writeFileSync(join(folder, 'build', 'assets', 'app.js'), 'script');
  writeFileSync(join(folder, 'build', 'cover.webp'), 'picture');
  server = await createLocalServer();
  // Until this is set, page requests get a 404.
  server.pagesFolder = join(folder, 'build');
});
afterAll(async () => {
  await server.close();
  rmSync(folder, { recursive: true });
});

/** Asks for the path as it stands; `fetch` would tidy it up first. */
function get(path: string): Promise<{ status?: number; type?: string; body: string }> {
  return new Promise((resolve, reject) => {
    request({ port: server.port, host: '127.0.0.1', path }, async (response) => {
      // The body arrives as chunks, and joining them turns each into text.
      const body = (await response.toArray()).join('');
      resolve({ status: response.statusCode, type: response.headers['content-type'], body });
    })
      .on('error', reject)
      .end();
  });
}

// A path without an extension gets the entry page, and so does a missing file outside `/assets/`.
// A missing script there must be a 404, or the browser would get HTML in its place. `.webp` is not
// in the table of types, hence the general one. A wrong secret is treated as an ordinary page
// path.
describe('the page server', () => {
  it.each([
    ['/', 200, 'text/html', 'entry'],
    ['/music/my-music?tab=2', 200, 'text/html', 'entry'],
    ['/assets/app.js', 200, 'application/javascript', 'script'],
    ['/cover.webp', 200, 'application/octet-stream', 'picture'],
    ['/missing.png', 200, 'text/html', 'entry'],
    ['/assets/missing.js', 404, 'text/plain', 'Not Found'],
    ['/../notes.txt', 403, 'text/plain', 'Forbidden'],
    ['/wrong-secret/echo/a', 200, 'text/html', 'entry'],
  ])('answers %s', async (path, status, type, body) => {
    expect(await get(path)).toEqual({ status, type, body });
  });

  it('takes another port when its own is in use', async () => {
    const second = await createLocalServer();
    // Holds also when the shared server itself had to move to a free port. The address is built
    // from the fixed port number, so it stays equal.
    expect(second.port).not.toBe(server.port);
    expect(second.address).toBe(server.address);
    await second.close();
  });

  // Wine fails some connections.
  it.skipIf(isWine)('hands requests below the secret to whoever answers for the host', async () => {
    server.mount('echo', async (request) => {
      return Response.json({ url: request.url, method: request.method, body: await request.text() }, { status: 201 });
    });
    // Uses the real port, as `server.address` names the fixed one even when another program holds
    // it.
    const base = `http://127.0.0.1:${server.port}/${server.secret}`;
    const response = await fetch(`${base}/echo/%2Fa%20b?x=1`, { method: 'PUT', body: 'text' });
    expect(response.status).toBe(201);
    // `%2F` must arrive undecoded, or it would become a further slash in the path.
    expect(await response.json()).toEqual({ url: 'harbenlow://echo/%2Fa%20b?x=1', method: 'PUT', body: 'text' });
    // With the right secret, a host without a handler is a 404 and not the entry page.
    expect((await fetch(`${base}/nobody/a`)).status).toBe(404);
  });

  it('opens sockets only for our own page, and only with the secret', async () => {
    server.acceptSockets('bridge', (socket, path) => socket.send(path));
    // Resolves for a refusal too, with the error's text, so that both outcomes can be compared.
    // Accepted sockets stay open until `server.close()` terminates them.
    const knock = (secret: string, origin?: string) =>
      new Promise<string>((resolve) => {
        const socket = new WebSocket(`ws://127.0.0.1:${server.port}/${secret}/bridge/7`, { origin });
        socket.on('message', (data) => resolve(String(data)));
        socket.on('error', ({ message }) => resolve(message));
      });
    // Of `bridge/7` the listener gets what follows the host and its slash, so `7` comes back.
    expect(await knock(server.secret, server.pageOrigin)).toBe('7');
    expect(await knock('guess', server.pageOrigin)).toContain('403');
    expect(await knock(server.secret, 'https://elsewhere.example')).toContain('403');
    // A client that sends no origin is refused like one from a foreign page.
    expect(await knock(server.secret)).toContain('403');
  });
});
