import type { Failure } from '../../common/failures';
import { explainFailure } from './explain-failure';
import { useText } from './use-text';

/** For notices that are shown from where no text can be looked up. */
export function FailureText({ failure }: { failure: Partial<Failure> | Error }) {
  return explainFailure(failure, useText());
}
