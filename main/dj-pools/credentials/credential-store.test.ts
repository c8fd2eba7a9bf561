/*
 * Checks that saved sign-ins can be read by a new store with the same key, lie sealed in the
 * database, and stay shut under another key or none. Both tests share one database, and the second
 * relies on the "zipdj" row that the first leaves behind, so their order matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { installTestShell } from '../../../platform/testing';
import { AppDataSource } from '../../database/data-source';
import { openTestDatabase } from '../../database/testing';
import { PoolCredentialStore } from './credential-store';
import { type KeyKeeper, SystemKey } from './system-key';

let db: ReturnType<typeof openTestDatabase>;
beforeAll(() => {
  installTestShell();
  db = openTestDatabase();
});
afterAll(() => db.close());

/**
 * Begins empty, so the first SystemKey that uses it makes a key and writes it here. Each call
 * gives a keeper of its own, and thus another key.
 */
function keeperInMemory(): KeyKeeper {
  let kept: Uint8Array | undefined;
  return {
    read: async () => kept,
    write: async (key) => {
      kept = key;
    },
  };
}

const noKeeper: KeyKeeper = {
  read: () => Promise.reject(new Error('No secret service')),
  write: () => Promise.reject(new Error('No secret service')),
};

it('keeps one sign-in a pool, which only the key of the system opens', async () => {
  const keeper = keeperInMemory();
  const store = new PoolCredentialStore(AppDataSource, new SystemKey(keeper));
  // Not awaited yet, so that two saves ask for the key at once. If each made its own, the later
  // write would replace the earlier key, and one of the sign-ins could not be opened in the next
  // run.
  const first = store.saveCredentials('zipdj', 'kim@example.com', 'first', 'https://www.pool.test/login');
  await Promise.all([first, store.saveCredentials('djcity', 'kim', 'Ünlock!')]);
  // Saves over the first row. The address of the login page is left out this time, so it becomes
  // null.
  await store.saveCredentials('zipdj', 'kim@example.com', 'Turntables!1210');

  const nextRun = new PoolCredentialStore(AppDataSource, new SystemKey(keeper));
  expect(await nextRun.getCredentials('zipdj')).toEqual({
    username: 'kim@example.com',
    password: 'Turntables!1210',
    loginUrl: null,
  });
  expect(await nextRun.getCredentials('djcity')).toMatchObject({ password: 'Ünlock!' });
  expect(JSON.stringify(AppDataSource.query('SELECT * FROM dj_pool_credentials'))).not.toMatch(/kim|Turntables/);

  const otherComputer = new PoolCredentialStore(AppDataSource, new SystemKey(keeperInMemory()));
  expect(await otherComputer.getCredentials('zipdj')).toBeUndefined();
});

it('saves nothing where the system keeps no secrets', async () => {
  const store = new PoolCredentialStore(AppDataSource, new SystemKey(noKeeper));
  await expect(store.saveCredentials('xmix', 'kim', 'secret')).rejects.toThrow('OS secure storage unavailable');
  expect(store.hasCredentials('xmix')).toBe(false);
  // Looking for a row needs no key, but opening it does.
  expect(store.hasCredentials('zipdj')).toBe(true);
  expect(await store.getCredentials('zipdj')).toBeUndefined();
});
