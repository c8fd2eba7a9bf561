import type { CuePointView, DjProgramSlug, DjRequests, LoopView, TrackInProgram } from '../../../common/dj';
import { errorOf } from '../../../common/failures';
import { askMain } from '../../kit/ask-main';
import { queryClient } from '../../services/query-client';
import type { LoopBounds } from '../geometry/beats';

type Owner = { trackId: number | undefined; djAppSlug: DjProgramSlug | null };
type Asked<Name extends keyof DjRequests> = Omit<Parameters<DjRequests[Name]>[0], keyof TrackInProgram>;
type CuePointUpdates = Asked<'dj:track:update-cue-point'>['updates'];
type LoopUpdates = Asked<'dj:track:update-loop'>['updates'];

export const cueListKey = ({ trackId, djAppSlug }: Owner) => ['dj-cue-points', trackId, djAppSlug];
export const loopListKey = ({ trackId, djAppSlug }: Owner) => ['dj-loops', trackId, djAppSlug];

/**
 * Changes the cue points and loops of one track in one DJ program. The lists in the window show a change at once, and are
 * loaded again after it: what the main process refuses comes undone.
 */
export class MarkerEdits {
  /** What is being made. A key that is pressed twice makes one. */
  readonly #made = new Set<number | 'loop'>();

  constructor(readonly owner: TrackInProgram) {}

  /** Does nothing while the slot is being filled. Fails with the reason why there cannot be such a cue point. */
  async addCuePoint(point: Asked<'dj:track:add-cue-point'> & { index: number }): Promise<CuePointView | undefined> {
    const answer = await this.#makeOnce(point.index, () =>
      askMain('dj:track:add-cue-point', { ...this.owner, ...point }),
    );
    if (!answer) return undefined;
    if (!answer.success) throw errorOf(answer);
    await this.#changeCues((cues) => [...cues, answer.cuePoint].sort(byIndex));
    return answer.cuePoint;
  }

  async updateCuePoint(cuePointId: number, updates: CuePointUpdates): Promise<void> {
    await this.#changeCues((cues) => cues.map((cue) => (cue.id === cuePointId ? { ...cue, ...updates } : cue)));
    await askMain('dj:track:update-cue-point', { cuePointId, updates });
  }

  async removeCuePoint(cuePointId: number): Promise<void> {
    await this.#changeCues((cues) => cues.filter(({ id }) => id !== cuePointId));
    await askMain('dj:track:remove-cue-point', { cuePointId });
  }

  /** Does nothing while another one is being made. Fails with the reason why there cannot be such a loop. */
  async addLoop(bounds: LoopBounds): Promise<LoopView | undefined> {
    const answer = await this.#makeOnce('loop', () =>
      askMain('dj:track:add-loop', { ...this.owner, ...bounds, activate: true }),
    );
    if (!answer) return undefined;
    if (!answer.success) throw errorOf(answer);
    await this.#changeLoops((loops) => [...loops.map(switchedOff), answer.loop].sort(byIndex));
    return answer.loop;
  }

  async updateLoop(loopId: number, updates: LoopUpdates): Promise<void> {
    await this.#changeLoops((loops) =>
      loops.map((loop) => {
        if (loop.id === loopId) return { ...loop, ...updates };
        return updates.isActive ? switchedOff(loop) : loop;
      }),
    );
    await askMain('dj:track:update-loop', { loopId, updates });
  }

  async removeLoop(loopId: number): Promise<void> {
    await this.#changeLoops((loops) => loops.filter(({ id }) => id !== loopId));
    await askMain('dj:track:remove-loop', { loopId });
  }

  /** Shows bounds that the user is still moving. Nothing is kept of them. */
  async previewLoopBounds(loopId: number, bounds: LoopBounds): Promise<void> {
    await this.#changeLoops((loops) => loops.map((loop) => (loop.id === loopId ? { ...loop, ...bounds } : loop)));
  }

  async #makeOnce<Answer>(made: number | 'loop', make: () => Promise<Answer>): Promise<Answer | undefined> {
    if (this.#made.has(made)) return undefined;
    this.#made.add(made);
    try {
      return await make();
    } finally {
      this.#made.delete(made);
    }
  }

  #changeCues(change: (cues: CuePointView[]) => CuePointView[]): Promise<void> {
    return changeList(cueListKey(this.owner), change);
  }

  #changeLoops(change: (loops: LoopView[]) => LoopView[]): Promise<void> {
    return changeList(loopListKey(this.owner), change);
  }
}

async function changeList<Marker>(queryKey: unknown[], change: (markers: Marker[]) => Marker[]): Promise<void> {
  // A list that is on its way would bring the old state back.
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData<Marker[]>(queryKey, (markers) => markers && change(markers));
}

const byIndex = (one: { index: number }, other: { index: number }) => one.index - other.index;
const switchedOff = (loop: LoopView): LoopView => ({ ...loop, isActive: false });
