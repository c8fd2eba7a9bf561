import { type Failure, failureOf } from '../../common/failures';
import type { Text } from './use-text';

/**
 * Says in the window's language why something failed, whether it was thrown or answered. What has no reason stays in its
 * own words, and an error without any says nothing.
 */
export function explainFailure(failure: Partial<Failure> | Error | string, text: Text): string {
  if (failure instanceof Error && !failure.message) return '';
  const { error, reason } = failureOf(failure);
  if (!reason) return error;
  const values = Object.entries(reason.values ?? {}).map(([place, value]) => [place, explainValue(value, text)]);
  return text(`reason.${reason.key}`, Object.fromEntries(values));
}

function explainValue(value: string | number | Failure | Failure[], text: Text): string | number {
  if (Array.isArray(value)) return value.map((failure) => explainFailure(failure, text)).join('; ');
  return typeof value === 'object' ? explainFailure(value, text) : value;
}
