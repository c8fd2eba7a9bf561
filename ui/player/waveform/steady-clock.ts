/** Further off than this, the media have jumped. */
const JUMP_SEC = 0.1;
/** So far the clock runs on by itself. */
const SLACK_SEC = 0.05;
/** How much of its error it makes good in each frame. */
const CORRECTION = 0.1;

/**
 * The time of the media, for drawing. Theirs stands still for some frames now and then and catches up at once, which is
 * not heard but would be seen as a jerk.
 */
export class SteadyClock {
  #shown = 0;
  #at = 0;

  /** All in seconds. While the media do not play, their time counts as it is. */
  show(mediaTime: number, now: number, isPlaying: boolean): number {
    if (isPlaying && Math.abs(mediaTime - this.#shown) < JUMP_SEC) {
      const expected = this.#shown + (now - this.#at);
      const error = Math.min(Math.max(expected - mediaTime, -SLACK_SEC), SLACK_SEC);
      this.#shown = mediaTime + error * (1 - CORRECTION);
    } else {
      this.#shown = mediaTime;
    }
    this.#at = now;
    return this.#shown;
  }
}
