/** Runs work that is asked for while it runs once more when it has ended, however often it was asked for. */
export function oneAtATime(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  let isAskedAgain = false;

  return () => {
    isAskedAgain = running !== undefined;
    running ??= (async () => {
      try {
        do {
          isAskedAgain = false;
          await work();
        } while (isAskedAgain);
      } finally {
        running = undefined;
      }
    })();
    return running;
  };
}
