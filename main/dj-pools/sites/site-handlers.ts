import { Refusal } from '../../../common/refusal';
import { handleWithAuth } from '../../shell/requests';
import type { DjPoolSubscriptionRepository } from '../accounts/subscription-repository';
import type { PoolCatalogService } from '../catalogue/pool-catalogue';
import type { PoolSessionManager } from './pool-session-manager';

interface Collaborators {
  catalog: PoolCatalogService;
  subscriptions: DjPoolSubscriptionRepository;
  sessions: PoolSessionManager;
}

const LONGEST_CREDENTIAL = 256;

/** The pools' sites in their windows, whether the user is signed in there, and what signs them in again. */
export function setupSiteHandlers({ catalog, subscriptions, sessions }: Collaborators): void {
  const slugOf = (payload: { slug: string } | undefined) => catalog.requirePool(payload?.slug as string).slug;

  handleWithAuth('dj:pools:open-login', (_request, payload) => sessions.showLoginModal(slugOf(payload)));
  handleWithAuth('dj:pools:close-login', (_request, payload) =>
    sessions.hideLoginModal(slugOf(payload), payload.didSignIn === true),
  );
  handleWithAuth('dj:pools:show-window', (_request, payload) => sessions.showWindow(slugOf(payload)));
  handleWithAuth('dj:pools:hide-window', (_request, payload) => sessions.hideWindow(slugOf(payload)));
  handleWithAuth('dj:pools:sign-out', (_request, payload) => sessions.signOut(slugOf(payload)));
  handleWithAuth('dj:pools:signin-confirmed', async (_request, payload) => {
    const slug = slugOf(payload);
    if (sessions.getCurrentlyAttachedSlug() !== slug) throw new Refusal('pool-not-attached', { slug });
    if (!subscriptions.findBySlug(slug)) throw new Refusal('pool-without-account', { slug });
    await sessions.markSignedIn(slug);
    const launchWizard = payload.hasServerRecipe !== true;
    if (!launchWizard && !payload.keepAttached) await sessions.hideWindow(slug);
    return { launchWizard };
  });
  handleWithAuth('dj:pools:verify-all-sessions', (_request, payload) => {
    if (!Array.isArray(payload?.requests)) throw new Error('Invalid verify-all-sessions payload');
    return sessions.probe.verifyAll(payload.requests);
  });

  handleWithAuth('dj:pools:save-credentials', (_request, payload) => {
    const slug = slugOf(payload);
    const username = readText(payload.username).trim();
    const password = readText(payload.password);
    if (!isCredential(username)) throw new Refusal('credentials-username');
    if (!isCredential(password)) throw new Refusal('credentials-password');
    return sessions.credentials.saveCredentials(slug, username, password, readLoginUrl(payload.loginUrl));
  });
  handleWithAuth('dj:pools:has-credentials', (_request, payload) => {
    if (typeof payload?.slug !== 'string') throw new Error('Invalid has-credentials payload');
    return { hasCredentials: sessions.credentials.hasCredentials(payload.slug) };
  });
  handleWithAuth('dj:pools:delete-credentials', (_request, payload) => {
    if (typeof payload?.slug !== 'string') throw new Error('Invalid delete-credentials payload');
    sessions.credentials.deleteCredentials(payload.slug);
  });
}

const readText = (value: unknown) => (typeof value === 'string' ? value : '');
const isCredential = (text: string) => text.length > 0 && text.length <= LONGEST_CREDENTIAL;

function readLoginUrl(address: string | undefined): string | null {
  if (address === undefined) return null;
  if (!URL.canParse(address) || !/^https?:$/.test(new URL(address).protocol)) throw new Refusal('credentials-address');
  return new URL(address).href;
}
