import type { DjProgramSlug } from '../../../common/dj';

/** Keeps two full syncs of one program apart, whoever has asked for them. */
export class ProgramTurns {
  readonly #last = new Map<DjProgramSlug, Promise<unknown>>();

  async take<Result>(slug: DjProgramSlug, work: () => Promise<Result>): Promise<Result> {
    const before = this.#last.get(slug) ?? Promise.resolve();
    const turn = before.then(work);
    // Who comes next has nothing to do with a failure.
    this.#last.set(
      slug,
      turn.catch(() => undefined),
    );
    return turn;
  }
}
