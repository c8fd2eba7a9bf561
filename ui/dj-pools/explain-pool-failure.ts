import { type Failure, failureOf } from '../../common/failures';
import { explainFailure } from '../locales/explain-failure';
import type { Text } from '../locales/use-text';
import { poolNameOf } from './pool-state';
import { useDjPoolStore } from './store/dj-pool-store';

/** Says why something failed at a record pool, which the main process knows by its slug, and the user by its name. */
export function explainPoolFailure(failed: Failure | Error, text: Text): string {
  const { error, reason } = failureOf(failed);
  const slug = reason?.values?.slug;
  if (!reason || typeof slug !== 'string') return explainFailure(failed, text);
  const values = { ...reason.values, slug: poolNameOf(useDjPoolStore.getState(), slug) };
  return explainFailure({ error, reason: { ...reason, values } }, text);
}
