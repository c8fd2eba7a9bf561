import { pageAddress } from '../../../bridge/page-address';
import { throttleLatest } from '../../kit/throttle';
import { fileNameFromPath } from '../../kit/values/file-path';
import type { LoopBounds } from '../geometry/beats';
import { hasPlayheadMoved, haveSameMedia, live, useMediaPlayerStore as player } from '../media-player-store';
import { LoopGuard } from './loop-guard';

/** The media follow a position that was set from outside when it lies further off than this. */
const FOLLOW_STEP_SEC = 0.5;
/** While the waveform is dragged, a piece so long is heard at each place. */
const DRAGGED_PIECE_MS = 80;
/** Media that fail again so soon, and at the same place, are damaged there. */
const SAME_FAILURE = { withinMs: 5000, withinSec: 1 };

/** A page that was loaded anew must not come back to the addresses of the one before it. */
let lastLoad = Date.now();

export type MediaFailure = 'format' | 'file';
export type OnMediaFailure = (failure: MediaFailure, name: string) => void;

/** Plays one entry of the player: does what the store says, and tells it how far the media are. */
export class PlayerMedia {
  readonly #media: HTMLMediaElement;
  readonly #onFailure: OnMediaFailure;
  readonly #listeners = new AbortController();
  readonly #loopGuard: LoopGuard;
  readonly #entry = player.getState().currentTrack;
  readonly #throttle = throttleLatest(DRAGGED_PIECE_MS);
  readonly #url: string;
  #published = 0;
  #hasLoaded = false;
  #lastFailure = { at: 0, time: Number.NEGATIVE_INFINITY };
  /** Where the pointer holds the waveform. */
  #held: { at: number; isHeard: boolean } | undefined;

  constructor(media: HTMLMediaElement, url: string, onFailure: OnMediaFailure) {
    this.#media = media;
    this.#url = url;
    this.#onFailure = onFailure;
    this.#loopGuard = new LoopGuard(media, (start) => this.seek(start));
    this.#listen();
    this.#load();
    live.media = this;
    const unsubscribe = player.subscribe(() => this.#obey());
    this.#listeners.signal.addEventListener('abort', unsubscribe);
    this.#obey();
  }

  /** Seconds, exact to the moment. */
  get playheadSec(): number {
    return this.#held?.at ?? this.#media.currentTime;
  }

  /** Its time goes on by itself. */
  get isPlaying(): boolean {
    return !this.#held && !this.#media.paused && !this.#media.seeking;
  }

  seek(seconds: number): void {
    this.#media.currentTime = seconds;
    this.#loopGuard.forget();
    this.#publish();
  }

  /** Plays between two moments over and over. */
  loop(bounds: LoopBounds | undefined): void {
    this.#loopGuard.guard(bounds && { start: bounds.startMs / 1000, end: bounds.endMs / 1000 });
  }

  /** Stops under the pointer, as a record does under the hand. */
  hold(): void {
    this.#held = { at: this.#media.currentTime, isHeard: false };
    this.#obey();
  }

  /** Goes where the held waveform is dragged, and lets hear what is there. */
  drag(seconds: number): void {
    this.#held = { at: seconds, isHeard: true };
    this.#throttle.run(() => {
      if (!this.#held) return;
      this.#media.currentTime = this.#held.at;
      this.#loopGuard.forget();
      this.#obey();
    });
    this.#publish();
  }

  /** Goes on from there, or stands still if it did before. */
  letGo(seconds = this.playheadSec): void {
    this.#throttle.cancel();
    // At its end the song is over. As long as the store says "playing", it would begin again.
    if (seconds >= this.#media.duration) player.getState().pause();
    this.#held = undefined;
    this.seek(seconds);
    this.#obey();
  }

  close(): void {
    this.#listeners.abort();
    this.#throttle.cancel();
    this.#loopGuard.stop();
    this.#media.pause();
    if (live.media === this) live.media = undefined;
  }

  /** Each time at a new address: the engine would mix what it has kept of a file with what was written since. */
  #load(): void {
    const address = pageAddress(this.#url);
    const mark = `${address.includes('?') ? '&' : '?'}load=${++lastLoad}`;
    this.#media.src = address === this.#url ? address : address + mark;
  }

  /** A file can be written anew while it plays, as for its cue points. False when that is not why it failed. */
  #goOnWithNewFile(): boolean {
    const { currentTime } = this.#media;
    const time = performance.now();
    const { at, time: lastTime } = this.#lastFailure;
    const isSame =
      time - lastTime < SAME_FAILURE.withinMs && !hasPlayheadMoved(at, currentTime, SAME_FAILURE.withinSec);
    this.#lastFailure = { at: currentTime, time };
    if (!this.#hasLoaded || isSame) return false;
    this.#hasLoaded = false;
    this.#load();
    this.#media.currentTime = currentTime;
    this.#obey();
    return true;
  }

  #listen(): void {
    const on = (event: string, listener: () => void) =>
      this.#media.addEventListener(event, listener, { signal: this.#listeners.signal });
    const { setDuration, setLoadingTrack, setLoadingProgress, pause } = player.getState();

    on('durationchange', () => {
      const { duration } = this.#media;
      if (!Number.isNaN(duration)) setDuration(Number.isFinite(duration) ? duration : 0);
    });
    on('progress', () => setLoadingProgress(loadedPercent(this.#media)));
    on('canplay', () => {
      this.#hasLoaded = true;
      setLoadingProgress(100);
      setLoadingTrack(undefined);
    });
    on('playing', () => {
      this.#loopGuard.look();
      this.#publish();
    });
    const follow = () => {
      this.#loopGuard.look();
      // A song that is dragged to its end can still be dragged back.
      if (this.#held) return;
      const { ended, currentTime } = this.#media;
      // Before the store hears of the new time: as long as it says "playing", the song would begin again.
      if (ended) pause();
      if (ended || hasPlayheadMoved(currentTime, this.#published)) this.#publish();
    };
    on('timeupdate', follow);
    on('ended', follow);
    on('error', () => {
      if (this.#goOnWithNewFile()) return;
      console.error('🔊 [WAVEFORM] Track loading error:', this.#media.error?.message);
      pause();
      setLoadingTrack(undefined);
      const { title = '', filePath = '' } = this.#entry ?? {};
      const name = title || fileNameFromPath(filePath);
      void findFailure(this.#media.src).then((failure) => this.#onFailure(failure, name));
    });
  }

  #publish(): void {
    this.#published = this.playheadSec;
    player.getState().setCurrentTime(this.#published);
  }

  #obey(): void {
    const { currentTrack, isPlaying, volume, isMuted, currentTime } = player.getState();
    const media = this.#media;
    // The next entry gets media of its own in a moment.
    if (!haveSameMedia(currentTrack, this.#entry)) {
      media.pause();
      return;
    }

    media.volume = isMuted ? 0 : volume;
    if (currentTime !== this.#published && hasPlayheadMoved(currentTime, this.playheadSec, FOLLOW_STEP_SEC)) {
      this.seek(currentTime);
    }
    const shouldPlay = this.#held ? this.#held.isHeard && !media.ended : isPlaying;
    // The file may be there again.
    if (shouldPlay && media.error) this.#load();
    // A failed start is told by the element's own event; one that a pause overtakes is none.
    if (shouldPlay && media.paused) media.play().catch(() => {});
    if (!shouldPlay && !media.paused) media.pause();
  }
}

function loadedPercent({ buffered, duration }: HTMLMediaElement): number {
  const end = buffered.length > 0 ? buffered.end(buffered.length - 1) : 0;
  return duration > 0 && Number.isFinite(duration) ? (end / duration) * 100 : 0;
}

/** For the engine, a file that is not there and one that it cannot read are the same. */
async function findFailure(address: string): Promise<MediaFailure> {
  const answer = await fetch(address, { method: 'HEAD' }).catch(() => undefined);
  return !answer || answer.status === 404 ? 'file' : 'format';
}
