/*
 * Checks what readShareLink makes of pasted texts, with one table for links that are found and one
 * for texts that have none. Both go through the same helper, which turns a found link into a short
 * string and passes a problem on unchanged.
 */
import { describe, expect, test } from 'vitest';
import { findSource } from '../sources';
import { isShareLink, readShareLink } from './share-links';

/**
 * "playlist 37i9" stands for a kind and an id, which keeps the expected column readable.
 */
function read(service: string, text: string) {
  const source = findSource(service);
  // A misspelled service fails here under its own name; otherwise the failure would look like one
  // of the reader.
  if (!source) throw new Error(service);
  const reading = readShareLink(text, source);
  return isShareLink(reading) ? `${reading.resourceType} ${reading.playlistId}` : reading;
}

describe('a link that people paste', () => {
  test.each([
    ['spotify', 'https://open.spotify.com/playlist/37i9dQZF1DX?si=8d1f&pi=a-b', 'playlist 37i9dQZF1DX'],
    ['spotify', 'https://open.spotify.com/intl-de/track/4uLU6h', 'track 4uLU6h'],
    ['spotify', 'https://open.spotify.com/user/ada/playlist/37i9.', 'playlist 37i9'],
    [
      'spotify',
      'Listen to Harbour on Spotify.\nhttps://open.spotify.com/album/1DFix\nSent from my phone',
      'album 1DFix',
    ],
    ['spotify', 'open.spotify.com/artist/0TnO', 'artist 0TnO'],
    ['spotify', 'spotify:user:ada:playlist:37i9', 'playlist 37i9'],
    ['apple', 'https://music.apple.com/us/playlist/todays-hits/pl.f4d1-0?ls', 'playlist pl.f4d1-0'],
    ['apple', 'https://music.apple.com/playlist/pl.u-8aAV', 'playlist pl.u-8aAV'],
    ['apple', 'https://music.apple.com/jp/album/勝手/1440857781?i=1440857784&l=en', 'track 1440857784'],
    ['apple', 'https://music.apple.com/fr/song/harbour/1440857784', 'track 1440857784'],
    ['apple', 'https://geo.music.apple.com/us/artist/album/159260351', 'artist 159260351'],
    ['tidal', 'https://listen.tidal.com/playlist/0b5d-77/u', 'playlist 0b5d-77'],
    ['tidal', 'https://tidal.com/browse/album/12/track/34?u', 'track 34'],
  ])('%s: %s', (service, text, expected) => expect(read(service, text)).toBe(expected));
});

// toEqual, since { otherService } is a new object at each reading and toBe would compare identity.
// The last two rows expect undefined: "nottidal.com" merely ends like the host, without a dot
// before it, and in the other one "tidal.com" is a step of the path, not the host.
describe('a text without such a link says what is wrong', () => {
  test.each([
    ['spotify', 'https://spotify.link/8xYk', 'short'],
    ['spotify', 'https://open.spotify.com/episode/512oj', 'elsewhere'],
    ['apple', 'https://music.apple.com/us/playlist/todays-hits', 'elsewhere'],
    ['spotify', 'https://tidal.com/track/34', { otherService: 'Tidal' }],
    ['tidal', 'https://nottidal.com/track/34', undefined],
    ['tidal', 'https://elsewhere.example/tidal.com/track/34', undefined],
  ])('%s: %s', (service, text, expected) => expect(read(service, text)).toEqual(expected));
});
