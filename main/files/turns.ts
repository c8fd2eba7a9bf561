/** The last piece of work for each file. */
const queue = new Map<string, Promise<unknown>>();

/** Works on one of the user's files. Whatever else wants to change or move this file waits for its turn. */
export async function inTurn<Result>(path: string, work: () => Promise<Result>): Promise<Result> {
  const turn = (queue.get(path) ?? Promise.resolve()).then(work);
  const end = turn.then(ignore, ignore);
  queue.set(path, end);
  try {
    return await turn;
  } finally {
    if (queue.get(path) === end) queue.delete(path);
  }
}

/** The caller learns of a failure; the next in the queue has nothing to do with it. */
function ignore(): void {}
