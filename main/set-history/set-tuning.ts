/** Rules of thumb of the set history. */
export const SetTuning = {
  /** A longer pause ends a set. */
  gapMinutes: 10,
  /** A play that lasted longer is a real one: the track was not only tried. */
  realPlaySec: 20,
  /** A track's plays of so many days are held against those of as many days before. */
  rotationDays: 90,
  /** Fewer plays in both together tell nothing. */
  rotationMinPlays: 5,
  /** In percent: so much more makes a track rise, so much less makes it decline. */
  trendPercent: 20,
  /** A track that was played more often than that, and not for so many days, is retired. */
  retiredPlays: 5,
  retiredDays: 183,
  /** How fast a play loses weight in what the DJ is familiar with. */
  familiarityDecayDays: 90,
} as const;

export const SetMaterializerConstants = {
  /** The longest that one play counts for: the programs count on while a track stands on its deck. */
  playCapSec: 480,
  setGapSec: SetTuning.gapMinutes * 60,
  gigMinDurationSec: 900,
  gigMaxDurationSec: 28_800,
  gigMinPlayedTracks: 4,
  /** The share of plays on other decks than the busiest one. Only plays with a known deck count. */
  gigMinSecondaryDeckShare: 0.1,
} as const;

/** How long a play of "dj_play_history" counts for, in seconds. */
export const PLAYED_SECONDS = `min(coalesce(playDurationSec, 0), ${SetMaterializerConstants.playCapSec})`;
