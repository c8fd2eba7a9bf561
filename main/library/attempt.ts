import { logger } from '../logger';

/** A failure is logged, and the caller goes on with the answer that means "nothing". */
export function attempt<Answer>(failure: string, nothing: Answer, work: () => Answer): Answer {
  try {
    return work();
  } catch (error) {
    logger.error(failure, error);
    return nothing;
  }
}

/** The same for work that takes its time. */
export async function orElse<Answer, Nothing>(
  failure: string,
  nothing: Nothing,
  work: () => Answer | Promise<Answer>,
): Promise<Answer | Nothing> {
  try {
    return await work();
  } catch (error) {
    logger.error(failure, error);
    return nothing;
  }
}
