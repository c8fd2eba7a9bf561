/** Rules of thumb of the set history. */
export const SetTuning = {
  /** A longer pause ends a set. */
  gapMinutes: 10,
} as const;

export const SetMaterializerConstants = {
  /** The longest that one play counts for: a track left running does not stretch its set. */
  playCapSec: 480,
  setGapSec: SetTuning.gapMinutes * 60,
  gigMinDurationSec: 900,
  gigMaxDurationSec: 28_800,
  gigMinPlayedTracks: 4,
  /** Of the plays with a known deck, those outside the busiest one. */
  gigMinSecondaryDeckShare: 0.1,
} as const;
