/** A song has one key, however its letters and spaces are written. The cloud and remembered choices know it by this. */
export function trackLinksKey(artist: string, title: string): string {
  const text = `${artist.toLowerCase().trim()}|${title.toLowerCase().trim()}`;
  const hash = (start: number, factor: number) => {
    let value = start;
    for (let index = 0; index < text.length; index++) value = Math.imul(value, factor) ^ text.charCodeAt(index);
    return (value >>> 0).toString(16);
  };
  return `${hash(5381, 33)}-${hash(52711, 129)}`;
}

/**
 * For sources that know a song by its place at most. The same song has the same id in every list, so the files that were
 * chosen for it come with it, and never with another song that takes its place.
 */
export const songId = (artist: string | null | undefined, title: string): string =>
  `local:${trackLinksKey(artist ?? '', title)}`;
