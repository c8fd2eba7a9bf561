import type { CuePointView } from '../../../common/dj';
import type { PlayerTrack, useMediaPlayerStore } from '../media-player-store';

/** The number row. Its position counts, not what it types. */
const CUE_DIGIT_PATTERN = /^Digit([1-8])$/;

export interface PlayerKeysTarget {
  player: Pick<
    ReturnType<typeof useMediaPlayerStore.getState>,
    'isPlaying' | 'play' | 'pause' | 'togglePlayPause' | 'zoomIn' | 'zoomOut'
  >;
  track: Pick<PlayerTrack, 'id'> | undefined;
  /** The slot of a digit in the bank that is shown. None where the chosen program has no such slot. */
  slotOf: (digit: number) => number | undefined;
  cuePoints: CuePointView[];
  /** The DJ programs are asked for the track's cue points, which would replace what is made or moved now. */
  isSyncing: boolean;
  jumpToCue: (cue: CuePointView, method: 'key') => void;
  setCueAtPlayhead: (index: number, method: 'key') => unknown;
  moveCueToPlayhead: (cue: CuePointView) => void;
  seek: (seconds: number) => void;
  setLegendOpen: (open: boolean) => void;
  onLegendOpened: () => void;
}

export type PlayerKey = Pick<
  KeyboardEvent,
  'key' | 'code' | 'repeat' | 'altKey' | 'ctrlKey' | 'metaKey' | 'preventDefault'
>;

/** Turns keys into actions of the player. Some work as long as they are held. */
export class PlayerKeys {
  /** A cue point that is heard while its digit is held. */
  #preview: { digit: number; returnTo: number; trackId: string | undefined } | undefined;
  #legendCode: string | undefined;

  get isPreviewing(): boolean {
    return this.#preview !== undefined;
  }

  press(event: PlayerKey, target: PlayerKeysTarget): void {
    const { player } = target;
    const digit = Number(CUE_DIGIT_PATTERN.exec(event.code)?.[1]);
    if (digit) this.#pressDigit(digit, event, target);
    else if (event.ctrlKey || event.metaKey || event.altKey) return;
    else if (event.code === 'Space') {
      event.preventDefault();
      if (event.repeat) return;
      if (this.#preview) player.play();
      else player.togglePlayPause();
      this.#preview = undefined;
    } else if (event.key === '+' || event.key === '=') {
      event.preventDefault();
      player.zoomIn();
    } else if (event.key === '-') {
      event.preventDefault();
      player.zoomOut();
    } else if (event.key === 'Escape') {
      this.#closeLegend(target);
    } else if (event.key === '?') {
      event.preventDefault();
      if (event.repeat) return;
      this.#legendCode = event.code;
      target.setLegendOpen(true);
      target.onLegendOpened();
    }
  }

  release({ code }: Pick<KeyboardEvent, 'code'>, target: PlayerKeysTarget): void {
    if (code === this.#legendCode) this.#closeLegend(target);
    if (this.#preview && code === `Digit${this.#preview.digit}`) this.#endPreview(target);
  }

  /** No key-up comes when the user goes to another window meanwhile. */
  releaseAll(target: PlayerKeysTarget): void {
    if (this.#legendCode) this.#closeLegend(target);
    if (this.#preview) this.#endPreview(target);
  }

  #pressDigit(digit: number, event: PlayerKey, target: PlayerKeysTarget): void {
    if (event.altKey) return;
    event.preventDefault();
    const slot = target.slotOf(digit);
    if (event.repeat || slot === undefined) return;

    const cue = target.cuePoints.find(({ index }) => index === slot);
    const isMove = event.ctrlKey || event.metaKey;
    if (!cue) target.setCueAtPlayhead(slot, 'key');
    else if (!isMove) this.#jump(digit, cue, target);
    else if (!target.isSyncing) target.moveCueToPlayhead(cue);
  }

  #jump(digit: number, cue: CuePointView, { player, track, jumpToCue }: PlayerKeysTarget): void {
    jumpToCue(cue, 'key');
    if (!this.#preview && player.isPlaying) return;
    this.#preview = { digit, returnTo: cue.positionMs / 1000, trackId: track?.id };
    if (!player.isPlaying) player.play();
  }

  #endPreview({ player, track, seek }: PlayerKeysTarget): void {
    const preview = this.#preview;
    this.#preview = undefined;
    // A song that was started in the meantime plays on.
    if (!preview || preview.trackId !== track?.id) return;
    player.pause();
    seek(preview.returnTo);
  }

  #closeLegend({ setLegendOpen }: PlayerKeysTarget): void {
    this.#legendCode = undefined;
    setLegendOpen(false);
  }
}
