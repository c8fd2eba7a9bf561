import type { TagEditAnswer } from '../../common/tags';
import { logger } from '../logger';

/** Answers a request that changes something, also with why nothing came of it. */
export async function answerEdit(
  failure: string,
  work: () => TagEditAnswer | undefined | Promise<TagEditAnswer | undefined>,
): Promise<TagEditAnswer> {
  try {
    return (await work()) ?? { success: true };
  } catch (error) {
    logger.error(failure, error);
    return { success: false, error: (error instanceof Error && error.message) || 'Unknown error' };
  }
}
