import { hexToRgb, rgbToHex } from '../serato/markers/colors';

/** Colours are one number, with the red in the third byte and sometimes an alpha in the fourth. */
export const VirtualDJColorUtils = { decimalToHex: rgbToHex, hexToDecimal: hexToRgb };

/** Tempos are stored as seconds per beat. */
export const VirtualDJBpmUtils = {
  scanBpmToDisplayBpm(secondsPerBeat: number): number | undefined {
    if (!(secondsPerBeat > 0 && secondsPerBeat <= 10)) return undefined;
    return Math.round((60 / secondsPerBeat) * 100) / 100;
  },
  displayBpmToScanBpm: (bpm: number) => (bpm > 0 ? 60 / bpm : 0),
};

export const VirtualDJTimeUtils = {
  secondsToMs: (seconds: number) => Math.round(seconds * 1000),
  msToSeconds: (milliseconds: number) => milliseconds / 1000,
  calculateLoopEndMs: (startMs: number, beats: number, bpm: number) =>
    bpm > 0 ? Math.round(startMs + (beats * 60_000) / bpm) : startMs,
};
