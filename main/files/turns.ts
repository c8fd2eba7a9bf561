/** The last piece of work for each of them. */
const queue = new Map<string, Promise<unknown>>();

/**
 * Works on one of the user's files, by its path, or on whatever else has a name. Who wants to change or move the same waits
 * for their turn.
 */
export async function inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const turn = (queue.get(name) ?? Promise.resolve()).then(work);
  const end = turn.then(ignore, ignore);
  queue.set(name, end);
  try {
    return await turn;
  } finally {
    if (queue.get(name) === end) queue.delete(name);
  }
}

/** The caller learns of a failure; the next in the queue has nothing to do with it. */
function ignore(): void {}
