/*
 * Walks one user through the real window: sign-up, restart, sign-in, a profile, new credentials.
 * The tests run in order on one account in one home, and each later one begins where the one
 * before left the user, so it cannot run alone. Two records grow alongside and outlive restarts:
 * the log of the ended starts, and the origins to which each bearer token went. The last test
 * judges both, so it has to stay at the end.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { Application, untilUncovered } from './application';
import { userOf } from './user';

/** Set by `npm run test:hosted`, which takes the same walk with hosted accounts: their window, and the mail they send. */
const { HOSTED_PAGES, HOSTED_MAIL } = process.env;

/**
 * The last test looks for these four in the log, so each must be a text that would not turn up
 * there by chance.
 */
const EMAIL = 'kim@example.com';
const NEW_EMAIL = 'kim.miller@example.com';
const PASSWORD = 'Turntables!1210';
const NEW_PASSWORD = 'Crossfader.909';

let application: Application;
let page: Page;
let log = '';
/** Where each credential was sent that the window has used. */
const sentTo = new Map<string, Set<string>>();

beforeAll(() => start());
afterAll(() => application.stop());

async function start(home?: string): Promise<void> {
  // An undefined home counts as none given: the first start makes a new one, and `restart` hands
  // over the old one.
  application = await Application.start({
    home,
    environment: HOSTED_PAGES ? { DEV_RENDERER_URL: HOSTED_PAGES } : {},
    networkEnabled: true,
  });
  page = await application.page();
  // The listener belongs to this page alone, so each start has to attach it again. Only the origin
  // is kept: two paths of one service count as one place.
  page.on('request', (request) => {
    const token = request.headers().authorization?.replace('Bearer ', '');
    if (token) sentTo.set(token, (sentTo.get(token) ?? new Set()).add(new URL(request.url()).origin));
  });
}

/**
 * The old process must have ended before the next one opens the same home. Its log is taken over
 * first, because `start` replaces `application`.
 */
async function restart(): Promise<void> {
  application.process.kill();
  await application.ended;
  log += application.log;
  await start(application.home);
}

/**
 * The last field keeps the focus, so that callers can send the form with Enter.
 */
async function fill(fields: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(fields)) {
    const field = await page.locator(`input[name="${name}"]`).waitHandle();
    // Typing then replaces what the field holds. After a refused sign-in the address is still
    // there, and would otherwise be typed twice in a row.
    await field.evaluate((input) => input.select());
    await page.keyboard.type(value);
  }
}

/**
 * A function, because `restart` replaces `page`.
 */
const { open, press, reads } = userOf(() => page);

/** With the keyboard alone. */
async function signOut(): Promise<void> {
  await untilUncovered(page);
  for (const name of ['open profile', 'Logout']) {
    await (await page.locator(`button[aria-label="${name}"]`).waitHandle()).focus();
    await page.keyboard.press('Enter');
  }
  await reads('Forgot Password?');
}

async function signIn(email: string, password: string): Promise<void> {
  await fill({ email, password });
  await page.keyboard.press('Enter');
}

/** Follows the link that the hosted service has sent. An address on this computer counts as confirmed. */
async function confirmAddress(email: string): Promise<void> {
  if (!HOSTED_MAIL) return;
  await reads('Verify Your Email');
  // The page is there before its mail.
  const link = await vi.waitFor(async () => {
    const { oobCodes } = await (await fetch(HOSTED_MAIL)).json();
    // As long as no mail to this address is there, `findLast` gives undefined and reading
    // `oobLink` throws, which makes `waitFor` try again. The last mail counts, as earlier ones may
    // hold older links.
    return oobCodes.findLast((mail: { email: string }) => mail.email === email).oobLink;
  }, 10_000);
  await fetch(link);
  await press('Check Verification Status');
  await reads('Download music from your DJ record pools');
}

test('a new user comes to the library and is still signed in after a restart', async () => {
  // Where nobody has an account yet, nobody is asked for one.
  if (HOSTED_PAGES) await page.locator("::-p-aria(Don't have an account?)").click();
  await fill({ firstname: 'Kim', lastname: 'Miller', email: EMAIL, password: PASSWORD });
  await page.keyboard.press('Enter');
  await confirmAddress(EMAIL);
  await reads('Add your music folders');

  await restart();
  await reads('Add your music folders');
  await application.ask('startup:setup-complete');
  await untilUncovered(page);
  await page.locator('::-p-aria([name="open profile"])').wait();
});

test('a wrong password is refused, the address stays typed, and the right password opens', async () => {
  await signOut();
  await signIn(EMAIL, 'not-it-at-all');
  await reads(HOSTED_PAGES ? 'Incorrect password.' : 'Invalid email or password.');
  // Read before the next `signIn`, which types the address anew.
  expect(await page.$eval('input[name="email"]', (input) => input.value)).toBe(EMAIL);
  await signIn(EMAIL, PASSWORD);
  await page.locator('::-p-aria([name="open profile"])').wait();
});

test.runIf(HOSTED_PAGES)(
  'when Google cannot sign the user in here, the form says so and offers the address',
  async () => {
    await signOut();
    await press('Sign in with google');
    await reads('You can use your email address instead.');
    await signIn(EMAIL, PASSWORD);
    await page.locator('::-p-aria([name="open profile"])').wait();
  },
);

test('a profile that is saved without a connection keeps what was typed until it can be saved', async () => {
  await open('/settings/profile');
  await fill({ displayName: 'DJ Kim', firstName: 'Kim', lastName: 'Miller', city: 'Lyon' });
  await page.setOfflineMode(true);
  await press('Update Profile');
  await reads('Failed to update profile - please try again');
  await page.setOfflineMode(false);
  // Nothing is filled in again, so this saves what the form itself has kept.
  await press('Update Profile');
  await reads('Profile updated successfully');

  // Empties the form's own state, so that the values below must come from what was saved.
  await page.reload();
  await page.locator('input[name="city"]').wait();
  const typed = await page.$$eval('input[name]', (inputs) => inputs.map(({ name, value }) => `${name}: ${value}`));
  expect(typed).toEqual(['displayName: DJ Kim', 'firstName: Kim', 'lastName: Miller', 'city: Lyon']);
});

test('after a change of password and address only the new ones open the application', async () => {
  await open('/settings/password');
  await fill({ old: PASSWORD, password: NEW_PASSWORD, confirm: NEW_PASSWORD });
  await press('Change Password');
  await reads('Password changed successfully.');

  await open('/settings/security');
  // The change of password already counts here: the new one confirms the change of address.
  await fill({ newEmail: NEW_EMAIL, currentPassword: NEW_PASSWORD });
  await press('Update Email');
  if (HOSTED_MAIL) await confirmAddress(NEW_EMAIL);
  else await reads('Email updated.');

  await signOut();
  await signIn(EMAIL, PASSWORD);
  // The old pair must be refused before the new one is tried.
  await page.locator('[role="alert"]').wait();
  await signIn(NEW_EMAIL, NEW_PASSWORD);
  await page.locator('::-p-aria([name="open profile"])').wait();
});

test('the log holds no secret, and no credential went anywhere but to its own service', async () => {
  log += application.log;
  for (const secret of [EMAIL, NEW_EMAIL, PASSWORD, NEW_PASSWORD, ...sentTo.keys()]) expect(log).not.toContain(secret);
  expect(sentTo.size).toBeGreaterThan(0);
  // One origin for all tokens together: two tokens sent to the same service give 1, one token sent
  // to two services gives 2.
  expect(new Set([...sentTo.values()].flatMap((origins) => [...origins])).size).toBe(1);
});
