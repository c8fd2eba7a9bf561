import { Refusal } from '../../common/refusal';

/** Program, session and set index, of which a set's id is made. */
export function parseSetId(setId: string): { djAppId: number; rawSessionId: number; setIndex: number } {
  const [djAppId, rawSessionId, setIndex, ...more] = setId.split(':').map(Number);
  if (djAppId === undefined || rawSessionId === undefined || setIndex === undefined || more.length > 0) {
    throw new Refusal('invalid-set', { id: setId });
  }
  return { djAppId, rawSessionId, setIndex };
}
