/*
 * Generates an endless stream of invented songs, driven by the source of chance that the caller
 * passes in. A pool of artists is drawn first. Each pass of the loop then composes one song,
 * yields it, and derives its versions and now and then a copy from those same tags. What one pass
 * yields shares a work number, and only the copy is marked as such. The generator never returns,
 * so the caller has to stop taking songs itself.
 */
import type { TrackTags } from '../../common/library';
import type { Chance } from './chance';
import { COMMENTS, GENRES, type Genre, KEYS, LABELS, SCRIPTS, type Script } from './words';

export interface Song {
  tags: TrackTags & { title: string };
  /** All versions and copies of one song share its number. */
  work: number;
  /** The very recording that came before it, from another source. */
  isCopy: boolean;
}

/**
 * Script and genre stay with the artist, so the titles, albums and tempos of one artist belong
 * together.
 */
interface Artist {
  name: string;
  script: Script;
  genre: Genre;
}

const ARTISTS = 4000;
const VERSIONS = ['Extended Mix', 'Radio Edit', 'Instrumental', 'Clean', 'Dirty', 'Dub', 'Intro - Clean', 'Acapella'];

/** An endless collection: songs with their remixes and edits, and now and then the same one again. */
export function* collectSongs(chance: Chance): Generator<Song, never> {
  const artists = Array.from({ length: ARTISTS }, () => inventArtist(chance));
  for (let work = 0; ; work++) {
    const original = composeSong(chance, artists);
    yield { tags: original, work, isCopy: false };
    // Each version takes another successful draw, so two or more follow about one song in eight
    // (0.35 × 0.35). All start from the original, so the bracketed suffixes never pile up.
    while (chance.happens(0.35)) {
      yield { tags: makeVersion(chance, original, artists), work, isCopy: false };
    }
    if (chance.happens(0.04)) yield { tags: makeCopy(chance, original), work, isCopy: true };
  }
}

function inventArtist(chance: Chance): Artist {
  const script = chance.weighted(SCRIPTS);
  const name = [chance.pick(script.given), chance.pick(script.family)].join(script.gap);
  const stageName = chance.happens(0.15) ? `DJ ${chance.pick(script.given)} ${chance.whole(2, 99)}` : name;
  return { name: stageName, script, genre: chance.favourite(GENRES) };
}

function composeSong(chance: Chance, artists: Artist[]): Song['tags'] {
  const artist = chance.favourite(artists);
  const { script, genre } = artist;
  const title = [chance.pick(script.openings), chance.pick(script.endings)].join(script.gap);
  // A guest is always named in the title, but only about half the time also in the list of
  // artists.
  const guest = chance.happens(0.15) ? chance.favourite(artists).name : undefined;
  const bpm = chance.whole(genre.slowest, genre.fastest);
  // Spreading `false` adds nothing, so a tag that is not drawn is absent altogether instead of
  // being there with an empty value.
  return {
    artist: guest && chance.happens(0.5) ? [artist.name, guest] : [artist.name],
    title: guest ? `${title} (feat. ${guest})` : title,
    genre: [chance.pick(genre.names)],
    year: chance.whole(1972, 2026),
    // Detected tempos have a fraction, tagged ones rarely do.
    ...(chance.happens(0.93) && { bpm: chance.happens(0.2) ? bpm + chance.whole(-30, 30) / 100 : bpm }),
    ...(chance.happens(0.85) && { key: chance.pick(KEYS) }),
    ...(chance.happens(0.6) && {
      album: [chance.pick(script.openings), chance.pick(script.endings)].join(script.gap),
      trackNumber: chance.whole(1, 14),
    }),
    ...(chance.happens(0.4) && { label: chance.pick(LABELS) }),
    ...(chance.happens(0.25) && { comment: chance.pick(COMMENTS) }),
    ...(chance.happens(0.2) && { rating: chance.whole(1, 5) }),
    duration: chance.whole(150, 460) + chance.whole(0, 999) / 1000,
  };
}

function makeVersion(chance: Chance, original: Song['tags'], artists: Artist[]): Song['tags'] {
  const remixer = chance.happens(0.6) ? chance.favourite(artists).name : undefined;
  const version = remixer ? `${remixer} Remix` : chance.pick(VERSIONS);
  return {
    ...original,
    title: `${original.title} (${version})`,
    duration: (original.duration ?? 0) * (0.7 + chance.fraction()),
    ...(remixer && { remixer: [remixer], key: chance.pick(KEYS) }),
  };
}

/** The same recording under the tags of another shop. */
function makeCopy(chance: Chance, { label, comment, key, ...original }: Song['tags']): Song['tags'] {
  // Label, comment and key were taken out in the parameter list, so the copy lacks them. Its
  // length differs by at most 0.9 seconds.
  const title = chance.happens(0.5) ? original.title.toUpperCase() : original.title;
  return { ...original, title, duration: (original.duration ?? 0) + chance.whole(-900, 900) / 1000 };
}
