/*
 * Drives the account and cloud services through whole requests, as the window would, and judges
 * them by status and body. Each test gets its own temporary folder and a clock that stands still
 * until the test moves it. Building the services again over the same folder plays a restart, and
 * some tests look at the stored file itself or put obstacles in its way.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { Session } from '../../common/accounts';
import { localServices } from './local-services';

const DAY_MS = 86_400_000;
const someone = { email: 'Kim@Example.com ', password: 'Vinyl-1999' };

let folder: string;
let services: ReturnType<typeof localServices>;
/**
 * The services get a function that reads this variable, so a new value moves the time for services
 * that are already built.
 */
let now: number;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'accounts-'));
  now = Date.parse('2025-03-07T09:00:00Z');
  services = localServices(folder, () => now);
});

afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Sends one request to the service that the address begins with. A Blob goes out as raw bytes and
 * anything else as JSON; GET gets no body, because `Request` throws when it has one.
 */
async function ask(address: string, { token = '', method = 'POST', body = {} as unknown } = {}) {
  const response = await services[address.startsWith('cloud') ? 'cloud' : 'accounts'](
    new Request(`harbenlow://${address}`, {
      method,
      headers: { Authorization: `Bearer ${token}` },
      body: method === 'GET' ? undefined : body instanceof Blob ? body : JSON.stringify(body),
    }),
  );
  const text = await response.text();
  // Only records and strings are parsed. Other answers stay text, which is why the tests compare
  // with 'false' and not with false.
  return { status: response.status, body: text.startsWith('{') || text.startsWith('"') ? JSON.parse(text) : text };
}

/**
 * A refused sign-up does not throw here: it gives back the refusal's body, which has a code but no
 * token.
 */
async function signUp(credentials = someone): Promise<Session> {
  return (await ask('accounts/sign-up', { body: credentials })).body;
}

describe('accounts on this computer', () => {
  test('a sign-in outlives a restart and ends thirty days after its last use', async () => {
    expect((await ask('accounts/has-accounts')).body).toBe('false');
    const { token, account } = await signUp();
    expect((await ask('accounts/has-accounts')).body).toBe('true');
    expect(account).toMatchObject({ email: 'kim@example.com', emailVerified: true, providers: ['password'] });

    services = localServices(folder, () => now);
    // The session first ends on day 30. Its use on day 29 moves the end to day 59, and its use on
    // day 58 to day 88. The last step lands exactly on day 88, and a session is over at the very
    // moment of its end.
    now += 29 * DAY_MS;
    expect((await ask('accounts/account', { token })).body).toEqual(account);
    now += 29 * DAY_MS;
    expect((await ask('accounts/account', { token })).status).toBe(200);
    now += 30 * DAY_MS;
    expect((await ask('accounts/account', { token })).body.code).toBe('auth/user-token-expired');
  });

  test('a sign-in holds while nothing can be written', async () => {
    const { token } = await signUp();
    // A folder in the place of the draft makes every write of the accounts file fail.
    mkdirSync(join(folder, 'accounts.json.new'));
    // The end of a session is rewritten only when that gains more than a day. After two days it
    // would move from day 30 to day 32, so the failing write is really tried.
    now += 2 * DAY_MS;
    expect((await ask('accounts/account', { token })).status).toBe(200);
  });

  // Capitals count in a password but not in an address. A wrong password and an unknown address
  // get the same code, so the answer does not tell which addresses have an account.
  test.each([
    ['accounts/sign-in', { email: 'kim@example.com', password: 'vinyl-1999' }, 'auth/invalid-credential'],
    ['accounts/sign-in', { email: 'lee@example.com', password: 'Vinyl-1999' }, 'auth/invalid-credential'],
    ['accounts/sign-up', { email: 'KIM@example.com', password: 'Another-1' }, 'auth/email-already-in-use'],
    ['accounts/sign-up', { email: 'kim', password: 'Another-1' }, 'auth/invalid-email'],
    ['accounts/sign-up', { email: 'lee@example.com', password: 'short' }, 'auth/weak-password'],
    ['accounts/change-password', { password: 'wrong', newPassword: 'Another-1' }, 'auth/wrong-password'],
    ['accounts/change-email', { password: 'wrong', newEmail: 'lee@example.com' }, 'auth/wrong-password'],
  ])('%s refuses %o', async (path, body, code) => {
    const { token } = await signUp();
    expect(await ask(path, { token, body })).toMatchObject({ status: 400, body: { code } });
  });

  test('a new password ends every other sign-in, and the old one opens nothing', async () => {
    const { token } = await signUp();
    const elsewhere = (await ask('accounts/sign-in', { body: someone })).body.token;
    const change = { password: someone.password, newPassword: 'Shellac-78' };
    expect((await ask('accounts/change-password', { token, body: change })).status).toBe(200);

    // The session that asked for the change goes on; the one begun elsewhere is refused although
    // its thirty days are not over.
    expect((await ask('accounts/account', { token })).status).toBe(200);
    expect((await ask('accounts/account', { token: elsewhere })).status).toBe(400);
    expect((await ask('accounts/sign-in', { body: someone })).status).toBe(400);
    expect((await ask('accounts/sign-in', { body: { ...someone, password: 'Shellac-78' } })).status).toBe(200);
  });

  test('two sign-ups at once for one address make one account', async () => {
    // Both requests are under way before either is answered, so a check for the address made only
    // at the start could let both through.
    const answers = await Promise.all([signUp(), signUp()]);
    expect(answers.filter((answer) => 'token' in answer)).toHaveLength(1);
  });

  test('neither password nor token stands in the file', async () => {
    const { token } = await signUp();
    const file = readFileSync(join(folder, 'accounts.json'), 'utf8');
    expect(file).not.toContain(someone.password);
    expect(file).not.toContain(token);
  });

  test('a damaged file is kept, and the user can sign up again', async () => {
    const file = join(folder, 'accounts.json');
    writeFileSync(file, '{"accounts": [');
    // The accounts file is read when its repository is built, so the damage has to be there before
    // the services are built again.
    services = localServices(folder);
    expect((await signUp()).account.email).toBe('kim@example.com');
    expect(readFileSync(`${file}.damaged`, 'utf8')).toBe('{"accounts": [');
  });

  test('a picture belongs to the user who stored it', async () => {
    const { token } = await signUp();
    const other = await signUp({ email: 'lee@example.com', password: 'Vinyl-1999' });
    // The answer is the picture's path as a JSON string, and the requests below put it straight
    // after the host.
    const { body: path } = await ask('accounts/photos', { token, body: new Blob(['picture']) });

    expect((await ask(`accounts/${path}`, { method: 'GET' })).status).toBe(200);
    expect((await ask(`accounts/${path}`, { method: 'DELETE', token: other.token })).status).toBe(403);
    // With the slash written as `%2F`, the URL parser does not resolve the two dots, and the path
    // reaches the picture store as it stands.
    expect((await ask('accounts/photos/..%2Faccounts.json', { method: 'GET' })).status).toBe(404);
    expect((await ask(`accounts/${path}`, { method: 'DELETE', token })).status).toBe(200);
    expect((await ask(`accounts/${path}`, { method: 'GET' })).status).toBe(404);
  });
});

describe('the cloud on this computer', () => {
  test('keeps a profile for each user and changes only the fields it is sent', async () => {
    const { token } = await signUp();
    expect((await ask('cloud/users/profile', { method: 'GET', token })).status).toBe(404);
    await ask('cloud/users/profile', { token, body: { firstName: 'Kim', bio: 'House' } });
    // The second request leaves out `firstName`, which has to survive it.
    await ask('cloud/users/profile', { token, body: { bio: 'Techno' } });
    expect((await ask('cloud/users/profile', { method: 'GET', token })).body).toEqual({
      firstName: 'Kim',
      bio: 'Techno',
    });
    // Without a token the cloud answers 401, where the accounts refuse an ended session with 400.
    expect((await ask('cloud/users/profile', { method: 'GET' })).status).toBe(401);
  });

  test('takes reports without a sign-in, and says what it cannot do', async () => {
    expect((await ask('cloud/support/diagnostics', { body: { type: 'uncaughtException' } })).status).toBe(201);
    expect(await ask('cloud/playlists/curated', { method: 'GET' })).toEqual({
      status: 503,
      body: 'Not available offline',
    });
  });
});
