/*
 * Checks which plays listPlays counts as played, which play each transition starts from, and how
 * repeats are numbered. Sets are written as short strings that setOf turns into entries, with
 * places counted from 1.
 */
import { expect, test } from 'vitest';
import type { SetTrackEntry } from '../../../common/set-history';
import { listPlays } from './listed-plays';

/** Each play as its track, its deck and its key: "1 L 8A". */
const setOf = (...plays: string[]) =>
  plays.map((play, place) => {
    const [trackId, deck, camelotKey] = play.split(' ');
    const deckNumber = deck === '-' ? null : deck === 'L' ? 1 : 2;
    // The cast is needed because just the fields that matter to listPlays are filled in.
    return { position: place + 1, trackId: Number(trackId), deckNumber, camelotKey } as SetTrackEntry;
  });
const transitions = (plays: SetTrackEntry[], areLoadedShown = false) =>
  listPlays(plays, areLoadedShown).map(({ position, transition }) => `${position} ${transition}`);

test('a track that another one replaced on its deck was only loaded, and changes of key pass over it', () => {
  const plays = setOf('1 L 8A', '2 R 3B', '3 R 9A', '4 L 9B');
  // Play 3 follows play 2 on deck R, so play 2 drops out and play 3 is compared with play 1: 8A to
  // 9A.
  expect(transitions(plays)).toEqual(['1 unknown', '3 energy_raise', '4 mood_lift']);
  expect(transitions(plays, true)).toEqual(['1 unknown', '2 out_of_key', '3 out_of_key', '4 mood_lift']);
});

test('where no decks are known, everything was played', () => {
  expect(transitions(setOf('1 - 8A', '2 - 8B', '3 - 8A'))).toEqual(['1 unknown', '2 mood_lift', '3 mood_drop']);
});

test('counts how often a track was played', () => {
  // The fourth play is replaced on deck R by the fifth, so it stays out of the count.
  const plays = listPlays(setOf('1 L 8A', '2 R 8A', '1 L 8A', '1 R 8A', '1 R 8A'), true);
  expect(plays.map(({ playOrdinal, repeatCount }) => `${playOrdinal} of ${repeatCount}`)).toEqual([
    '1 of 3',
    '1 of 1',
    '2 of 3',
    '1 of 1',
    '3 of 3',
  ]);
});
