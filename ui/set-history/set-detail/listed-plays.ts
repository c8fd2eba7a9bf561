import { classifyCamelotTransition, type TransitionKind } from '../../../common/camelot-transitions';
import type { SetTrackEntry } from '../../../common/set-history';

export interface ListedPlay extends SetTrackEntry {
  id: number;
  /** False when another track took its place on the deck before it was played. */
  isPlayed: boolean;
  /** How often its track was played in the set, and the how manieth time this is. */
  repeatCount: number;
  playOrdinal: number;
  /** From the play listed above it. */
  transition: TransitionKind;
}

/** The plays of a set in their order, with or without those that were only loaded. */
export function listPlays(trackList: SetTrackEntry[], areLoadedShown: boolean): ListedPlay[] {
  const isPlayed = ({ deckNumber }: SetTrackEntry, place: number) => {
    const next = trackList[place + 1];
    return deckNumber === null || !next || next.deckNumber !== deckNumber;
  };
  const played = trackList.filter(isPlayed);

  return trackList
    .map((play, place) => {
      const repeats = play.trackId === null ? [] : played.filter(({ trackId }) => trackId === play.trackId);
      const isRepeat = repeats.includes(play);
      return {
        ...play,
        id: play.position,
        isPlayed: isPlayed(play, place),
        repeatCount: isRepeat ? repeats.length : 1,
        playOrdinal: isRepeat ? repeats.indexOf(play) + 1 : 1,
      };
    })
    .filter((play) => areLoadedShown || play.isPlayed)
    .map((play, place, listed) => ({
      ...play,
      transition: classifyCamelotTransition(listed[place - 1]?.camelotKey, play.camelotKey),
    }));
}
