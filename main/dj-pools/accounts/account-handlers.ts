/*
 * Connects the requests about record pools to the catalogue and the three repositories. The
 * handlers check what a payload holds before they touch a repository, since its declared type is
 * not enforced at run time. Malformed payloads raise a plain Error, while a choice that the user
 * can put right raises a Refusal with a code.
 */
import type { NewRoutingRule } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import { handleWithAuth } from '../../shell/requests';
import type { CustomDjPoolRepository } from '../catalogue/custom-pool-repository';
import type { PoolCatalogService } from '../catalogue/pool-catalogue';
import type { DjPoolRoutingRuleRepository } from './routing-rule-repository';
import { type DjPoolSubscriptionRepository, toPoolSubscription } from './subscription-repository';

interface Collaborators {
  catalog: PoolCatalogService;
  customPools: CustomDjPoolRepository;
  subscriptions: DjPoolSubscriptionRepository;
  routingRules: DjPoolRoutingRuleRepository;
}

/** Which pools there are, at which of them the user has an account, and where their files go. */
export function setupAccountHandlers({ catalog, customPools, subscriptions, routingRules }: Collaborators): void {
  handleWithAuth('dj:pools:list-supported', () => catalog.getAllPools());

  handleWithAuth('dj:pools:list-subscriptions', () => subscriptions.list().map(toPoolSubscription));
  // The slug passes through the catalogue first, which throws for a pool it does not know, so no
  // account is stored for one.
  handleWithAuth('dj:pools:add-subscription', (_request, payload) =>
    toPoolSubscription(subscriptions.add(catalog.requirePool(payload?.slug).slug)),
  );
  handleWithAuth('dj:pools:remove-subscription', (_request, payload) =>
    subscriptions.remove(readSlug(payload, 'remove-subscription')),
  );
  handleWithAuth('dj:pools:set-subscription-enabled', (_request, payload) => {
    const slug = readSlug(payload, 'set-subscription-enabled');
    // A value such as 'false' or 0 is refused rather than read as true or false. The payload
    // itself is known to exist here, because `readSlug` has thrown otherwise.
    if (typeof payload.enabled !== 'boolean') throw new Error('Invalid set-subscription-enabled payload');
    subscriptions.setEnabled(slug, payload.enabled);
  });

  handleWithAuth('dj:pools:list-custom', () => customPools.findAll());
  handleWithAuth('dj:pools:add-custom', (_request, pool) => catalog.addCustomPool(pool));
  handleWithAuth('dj:pools:remove-custom', (_request, payload) => {
    const slug = readSlug(payload, 'remove-custom-pool');
    // Checked before the deletion, so that no account is left pointing at a pool that is gone. The
    // user has to remove the account first.
    if (subscriptions.findBySlug(slug)) throw new Refusal('pool-has-account');
    customPools.deleteBySlug(slug);
  });

  handleWithAuth('dj:pools:get-routing-rules', () => routingRules.list());
  // `readRules` either returns the whole list or throws, so `replaceAll` does not run for a list
  // with a bad rule.
  handleWithAuth('dj:pools:set-routing-rules', (_request, payload) =>
    routingRules.replaceAll(readRules(payload?.rules)),
  );
}

function readSlug(payload: { slug: string } | undefined, request: string): string {
  if (typeof payload?.slug !== 'string') throw new Error(`Invalid ${request} payload`);
  return payload.slug;
}

/** One rule that leads nowhere refuses them all, so that nothing is lost of those that are stored. */
function readRules(rules: NewRoutingRule[] | undefined): NewRoutingRule[] {
  // An empty list passes and clears the stored rules, whereas a missing one is an error.
  if (!Array.isArray(rules)) throw new Error('Invalid set-routing-rules payload');
  // Finds the first path that is missing, null or made of spaces. For '/c' and ' ' that is index
  // 1, which the refusal carries along; -1 means that there is none.
  const blank = rules.findIndex(({ destinationPath }) => !String(destinationPath ?? '').trim());
  if (blank >= 0) throw new Refusal('rule-without-folder', { index: blank });
  return rules;
}
