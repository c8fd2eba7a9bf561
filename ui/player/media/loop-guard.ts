const MAX_LEAD_SEC = 0.1;
/** Loops are kept in whole milliseconds: one that ends at the playhead may end a little before it. */
const ROUNDING_SEC = 0.001;
/** A jump takes the media some time, by which it must begin before the loop's end. Each round tells how well that fitted. */
let jumpLeadSec = 0.015;

interface Loop {
  /** Seconds. */
  start: number;
  end: number;
}

type LoopedMedia = Pick<HTMLMediaElement, 'currentTime' | 'paused' | 'ended' | 'playbackRate'>;

/**
 * Sends the playhead back when it reaches the end of a loop. It waits by a timer, since no frames are drawn in a covered
 * window. A playhead that ran past the end is pulled back; one that was set there goes on.
 */
export class LoopGuard {
  readonly #media: LoopedMedia;
  readonly #jump: (seconds: number) => void;
  #loop: Loop | undefined;
  /** Where the playhead was when it was last looked at, or set. */
  #seen = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #jumpedAt = 0;

  constructor(media: LoopedMedia, jump: (seconds: number) => void) {
    this.#media = media;
    this.#jump = jump;
  }

  guard(loop: Loop | undefined): void {
    this.#loop = loop;
    this.forget();
  }

  /** To be called when the playhead was set. */
  forget(): void {
    this.#seen = this.#media.currentTime;
    this.look();
  }

  /** To be called when the media begin to play, and as often as they tell their time. */
  look(): void {
    clearTimeout(this.#timer);
    const { currentTime, paused, ended, playbackRate } = this.#media;
    if (!this.#loop || (paused && !ended)) return;
    const { start, end } = this.#loop;
    const wait = end - jumpLeadSec - currentTime;
    if (wait > 0) {
      this.#seen = currentTime;
      this.#timer = setTimeout(() => this.look(), (wait / playbackRate) * 1000);
    } else if (this.#seen <= end + ROUNDING_SEC) {
      this.#learnLead((end - start) / playbackRate);
      this.#jump(start);
    }
  }

  /** Keeps the loop on the beat: a round must take as long as the loop is. */
  #learnLead(roundSec: number): void {
    const now = performance.now() / 1000;
    const late = now - this.#jumpedAt - roundSec;
    if (Math.abs(late) < MAX_LEAD_SEC) jumpLeadSec = Math.min(Math.max(jumpLeadSec + late / 2, 0), MAX_LEAD_SEC);
    this.#jumpedAt = now;
  }

  stop(): void {
    clearTimeout(this.#timer);
  }
}
