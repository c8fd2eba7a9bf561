const BRACKETS = /\s*(?:\([^)]*\)+|\[[^\]]*\]+|<[^>]*>+)/g;
const BETWEEN_ARTISTS = /\s*[,&]\s*|\s+(?:feat\.?|ft\.?|vs\.?|x|and)\s+/i;

/** A title without what stands in brackets: another version of a song may well do. */
export function cleanTitleForSearch(title: string): string {
  return title.replace(BRACKETS, '').trim();
}

export function primaryArtistForSearch(artists: string): string {
  return (artists.split(BETWEEN_ARTISTS)[0] ?? '').trim();
}
