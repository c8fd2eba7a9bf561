import type { ParsedPlaylistTrack } from './parsed-playlist';

/** A song as it was read, and as the user has it now. */
export interface Correction {
  read: ParsedPlaylistTrack;
  shown: ParsedPlaylistTrack;
}

/** Reads the lines of a list as the user had them before the list was changed. A list of other songs is left as it is. */
export function keepCorrections(tracks: ParsedPlaylistTrack[], before: readonly Correction[]): ParsedPlaylistTrack[] {
  const known = new Map(before.map(({ read, shown }) => [read.rawLine, shown]));
  if (!tracks.some(({ rawLine }) => known.has(rawLine))) return tracks;
  const isSwapped = before.filter(isSwap).length > before.length / 2;
  return tracks.map((track) => {
    const { artist, title } = known.get(track.rawLine) ?? (isSwapped ? swapped(track) : track);
    return { ...track, artist, title };
  });
}

export const swapped = <Song extends ParsedPlaylistTrack>(song: Song): Song => ({
  ...song,
  artist: song.title,
  title: song.artist,
});

export const isCorrected = ({ read, shown }: Correction) => read.artist !== shown.artist || read.title !== shown.title;

/** One of both names can be corrected as well. */
const isSwap = ({ read, shown }: Correction) =>
  isCorrected({ read, shown }) && (read.artist === shown.title || read.title === shown.artist);
