const ARTIST_SEPARATORS = [
  /\s+ft\.?\s+/i,
  /\s+feat\.?\s+/i,
  /\s+featuring\s+/i,
  /\s+&\s+/,
  /\s+and\s+/i,
  /\s+x\s+/i,
  /\s+vs\.?\s+/i,
  /\s+versus\s+/i,
  /\s+with\s+/i,
  /\s*,\s*/,
  /\s*;\s*/,
];

/** The single names of an artist credit. */
export function parseArtistString(credit: string): string[] {
  const names = ARTIST_SEPARATORS.reduce(
    (parts, separator) => parts.flatMap((part) => part.split(separator)),
    [credit],
  );
  return [...new Set(names.map((name) => name.trim()).filter(Boolean))];
}

/** What others may write as the artist of a song: all its names, or one. Many leave the guests out. */
export const creditsOf = (artists: readonly string[]): string[] => [artists.join(' '), ...artists];
