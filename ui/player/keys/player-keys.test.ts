/*
 * Sends key events to PlayerKeys and compares the actions that it calls, in their order. Before
 * each case beforeEach makes a new key handler, an empty log and a target with two cue points,
 * whose callbacks write into the log. PlayerKeys gets the target with every call and keeps only
 * what is held, so a case can change the target between two keys.
 */
import { beforeEach, expect, it } from 'vitest';
import { type PlayerKey, PlayerKeys, type PlayerKeysTarget } from './player-keys';

let done: string[];
let keys: PlayerKeys;
let target: PlayerKeysTarget;

beforeEach(() => {
  done = [];
  keys = new PlayerKeys();
  // A call without a value logs the bare name; otherwise the first argument follows it, so seek(5)
  // becomes "seek 5".
  const note = (name: string) => (value?: unknown) => void done.push(value === undefined ? name : `${name} ${value}`);
  const player = {
    isPlaying: false,
    play: () => play(true),
    pause: () => play(false),
    togglePlayPause: () => play(!player.isPlaying),
    zoomIn: note('zoom in'),
    zoomOut: note('zoom out'),
  };
  const play = (isPlaying: boolean) => {
    // The flag must change along with the log, since PlayerKeys reads isPlaying to tell a preview
    // from a jump in a playing song.
    player.isPlaying = isPlaying;
    done.push(isPlaying ? 'play' : 'pause');
  };
  target = {
    player,
    track: { id: '1' },
    // Digit 1 stands for slot 8 and digit 2 for slot 9, which hold the two cue points; digit 3
    // finds slot 10 empty, and digit 8 has no slot.
    slotOf: (digit) => (digit < 8 ? digit + 7 : undefined),
    cuePoints: [
      { id: 1, index: 8, positionMs: 5000 },
      { id: 2, index: 9, positionMs: 9000 },
    ],
    isSyncing: false,
    jumpToCue: ({ id }) => void done.push(`jump ${id}`),
    moveCueToPlayhead: ({ id }) => void done.push(`move ${id}`),
    setCueAtPlayhead: note('set'),
    seek: note('seek'),
    setLegendOpen: note('legend'),
    onLegendOpened: () => {},
  };
});

const press = (code: string, event: Partial<PlayerKey> = {}) =>
  keys.press(
    { code, key: '', repeat: false, altKey: false, ctrlKey: false, metaKey: false, preventDefault() {}, ...event },
    target,
  );
const release = (code: string) => keys.release({ code }, target);

it('plays from a cue point as long as its digit is held, and goes back to it', () => {
  press('Digit1');
  press('Digit1', { repeat: true });
  release('Digit1');
  expect(done).toEqual(['jump 1', 'play', 'pause', 'seek 5']);
});

it('goes on to another cue point while one is heard; only the last digit ends it', () => {
  press('Digit1');
  press('Digit2');
  release('Digit1');
  // The second digit takes the preview over without another play, so the release of the first one
  // no longer matches it.
  expect(done).toEqual(['jump 1', 'play', 'jump 2']);
  release('Digit2');
  expect(done.slice(3)).toEqual(['pause', 'seek 9']);
});

it('plays on when Space is pressed meanwhile, and stops when the user leaves the window', () => {
  press('Digit1');
  press('Space');
  release('Digit1');
  // Space logs the second play and ends the preview, so the release adds nothing.
  expect(done).toEqual(['jump 1', 'play', 'play']);
  // Without this pause the song would still be playing, and the next digit would jump without
  // starting a preview to end.
  target.player.pause();
  press('Digit2');
  keys.releaseAll(target);
  expect(done.slice(-2)).toEqual(['pause', 'seek 9']);
});

it('leaves a song alone that was started while a cue point of another one was held', () => {
  press('Digit1');
  // The preview remembers the id of its track; with another id its end neither pauses nor seeks.
  target.track = { id: '2' };
  release('Digit1');
  expect(done).toEqual(['jump 1', 'play']);
});

it.each([
  ['an empty slot is filled', 'Digit3', {}, ['set 10']],
  ['also with Ctrl', 'Digit3', { ctrlKey: true }, ['set 10']],
  ['a cue point comes to the playhead', 'Digit1', { metaKey: true }, ['move 1']],
  ['a slot that the program lacks does nothing', 'Digit8', {}, []],
  ['digits with Alt are for others', 'Digit1', { altKey: true }, []],
  ['and so is Ctrl with plus', 'Equal', { key: '+', ctrlKey: true }, []],
])('%s', (_what, code, event, expected) => {
  press(code, event);
  expect(done).toEqual(expected);
});

it('moves nothing while the DJ programs are asked for the cue points', () => {
  target.isSyncing = true;
  press('Digit1', { ctrlKey: true });
  expect(done).toEqual([]);
});
