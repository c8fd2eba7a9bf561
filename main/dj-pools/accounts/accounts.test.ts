/*
 * Tests accounts, custom pools and routing rules through the shell's requests, with real
 * repositories on a test database. The shell and the database are shared by the whole file, so
 * what one test stores is there for the next. The two repositories at file level are also called
 * directly, for the steps that have no request here: recording a login and matching a download.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { setAuthenticated } from '../../shell/requests';
import { CustomDjPoolRepository } from '../catalogue/custom-pool-repository';
import { PoolCatalogService } from '../catalogue/pool-catalogue';
import { setupAccountHandlers } from './account-handlers';
import { DjPoolRoutingRuleRepository } from './routing-rule-repository';
import { DjPoolSubscriptionRepository } from './subscription-repository';

let shell: TestShell;
let db: ReturnType<typeof openTestDatabase>;
/**
 * Made before `beforeAll` opens the database, so the constructors have to manage without it.
 */
const routingRules = new DjPoolRoutingRuleRepository();
const subscriptions = new DjPoolSubscriptionRepository();

beforeAll(() => {
  shell = installTestShell();
  db = openTestDatabase();
  // The handlers are registered with `handleWithAuth`, so the tests act as a signed-in user.
  setAuthenticated(true);
  const customPools = new CustomDjPoolRepository();
  setupAccountHandlers({ catalog: new PoolCatalogService(customPools), customPools, subscriptions, routingRules });
});
afterAll(() => db.close());

describe('accounts at record pools', () => {
  it('stay as they are when they are added again', async () => {
    await shell.invoke('dj:pools:add-subscription', { slug: 'zipdj' });
    // Moves the account away from its initial state, together with the login below. Adding it
    // again would otherwise look the same whether it was kept or replaced.
    await shell.invoke('dj:pools:set-subscription-enabled', { slug: 'zipdj', enabled: false });
    subscriptions.setLastLoginAt('zipdj', new Date(0));
    const again = await shell.invoke('dj:pools:add-subscription', { slug: 'zipdj' });
    expect(again).toMatchObject({
      isEnabled: false,
      lastLoginAt: '1970-01-01T00:00:00.000Z',
      hasRecordedRecipe: false,
    });
    // A single entry shows that the second request made no duplicate.
    expect(await shell.invoke('dj:pools:list-subscriptions')).toEqual([again]);
    await expect(shell.invoke('dj:pools:add-subscription', { slug: 'nowhere' })).rejects.toThrow(
      'Unknown DJ pool slug: nowhere',
    );
  });

  it('can be had at a pool of the user’s own, which stays until then', async () => {
    const pool = { slug: 'my-pool', displayName: ' My Pool ', homepageUrl: 'http://my.pool.test:81/a?b#c' };
    const added = await shell.invoke('dj:pools:add-custom', pool);
    expect(added).toMatchObject({ displayName: 'My Pool', recipe: { homepageUrl: 'http://my.pool.test:81/' } });
    expect(await shell.invoke('dj:pools:list-supported')).toContainEqual(added);

    await shell.invoke('dj:pools:add-subscription', { slug: 'my-pool' });
    // A function, because the same request is made twice: refused while the account exists, and
    // accepted once it is removed.
    const remove = () => shell.invoke('dj:pools:remove-custom', { slug: 'my-pool' });
    await expect(remove()).rejects.toThrow('Remove this pool from your subscriptions');
    await shell.invoke('dj:pools:remove-subscription', { slug: 'my-pool' });
    await remove();
    expect(await shell.invoke('dj:pools:list-custom')).toEqual([]);
  });

  it.each([
    [{ slug: 'My-Pool' }, 'Slug must be'],
    [{ slug: 'djcity-' }, 'Slug must not'],
    [{ displayName: ' ' }, 'Display name is required'],
    [{ homepageUrl: 'pool' }, 'Pool URL must be a valid URL'],
    [{ homepageUrl: 'file:///etc' }, 'Pool URL must start with'],
    [{ slug: 'zipdj' }, 'A pool named "zipdj" already ships with Harbenlow'],
    [{ homepageUrl: 'https://www.zipdj.com/login' }, 'ZIPDJ already ships with Harbenlow'],
  ])('refuses the pool %o', async (change, message) => {
    // The base pool is valid and a case changes one field of it, so the refusal can be put down to
    // that field. In the last case the slug is 'other', which means that the pool is recognised by
    // its address.
    const pool = { slug: 'other', displayName: 'Other', homepageUrl: 'https://other.test', ...change };
    await expect(shell.invoke('dj:pools:add-custom', pool)).rejects.toThrow(message);
  });
});

describe('rules for downloads', () => {
  it('are replaced together or not at all', async () => {
    const save = (...paths: string[]) =>
      shell.invoke('dj:pools:set-routing-rules', { rules: paths.map((destinationPath) => ({ destinationPath })) });
    await save('/a', '/b');
    // The path '/c' is fine by itself but falls with the blank one, and the list read next still
    // holds '/a' and '/b'.
    await expect(save('/c', ' ')).rejects.toThrow('rule at index 1 is blank');
    const rules = await shell.invoke('dj:pools:get-routing-rules');
    expect(rules).toMatchObject([
      { destinationPath: '/a', order: 0, condition: {}, isEnabled: true },
      { destinationPath: '/b', order: 1 },
    ]);
    // Without arguments an empty list is sent, which removes the stored rules.
    expect(await save()).toEqual([]);
  });

  it('fit by what is known of a download', () => {
    const conditions = [
      { fileType: 'video' },
      { genre: 'house' },
      { lyricsVersion: 'clean' },
      { sourcePoolSlug: 'zipdj' },
      { sourcePoolSlug: 'djcity' },
      {},
    ] as const;
    // The destination of a rule is its position, so a result such as '025' names the rules that
    // matched, in their order. Rule 3 is switched off.
    routingRules.replaceAll(
      conditions.map((condition, index) => ({ condition, destinationPath: `${index}`, isEnabled: index !== 3 })),
    );
    const find = (facts: object) =>
      routingRules
        .findMatching({ fileType: 'audio', sourcePoolSlug: 'zipdj', ...facts })
        .map(({ destinationPath }) => destinationPath)
        .join('');
    // Rule 3 would fit the pool zipdj but is off, and the rules on genre and lyrics do not match a
    // fact that is unknown. What remains is rule 5, whose empty condition fits any of these
    // downloads.
    expect(find({})).toBe('5');
    // The genre matches as a part of the name and regardless of capitals: 'house' is found in
    // 'Tech House'.
    expect(find({ genre: 'Tech House' })).toBe('15');
    expect(find({ fileType: 'video', lyricsVersion: 'clean' })).toBe('025');
    // Here 'dirty' rules out rule 2, and the other pool brings in rule 4.
    expect(find({ lyricsVersion: 'dirty', sourcePoolSlug: 'djcity' })).toBe('45');
    // Leaves rule 1 with a condition that is not valid JSON. It is then passed over, so the search
    // that gave '15' now gives '5' instead of failing.
    db.run("UPDATE dj_pool_routing_rules SET condition = '{' WHERE destinationPath = '1'");
    expect(find({ genre: 'Tech House' })).toBe('5');
  });
});
