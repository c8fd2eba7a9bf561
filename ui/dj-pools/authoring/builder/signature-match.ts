/*
 * Tells whether a row that was pointed at names one of the wanted songs. The row's markup is
 * flattened to one line of text, and that line and the songs are then cut into the same kind of
 * word sets, so that order, case, accents and punctuation do not count.
 */
import type { SerializedElement, TaughtExample } from '../../../../common/dj-pool-authoring';
import type { WantedTrack } from '../../../../common/dj-pools';

/** All that stands in the row that the user pointed at. */
export function signatureOf({ candidateRow, target }: Pick<TaughtExample, 'candidateRow' | 'target'>): string {
  const row = candidateRow.outerHTML
    .replace(/<[^>]*>/g, ' ')
    .replace(/&nbsp;/gi, ' ')
    .replace(/&amp;/gi, '&');
  return `${row} ${textOf(target)}`.replace(/\s+/g, ' ').trim();
}

const textOf = (element: SerializedElement | null) => element?.textContent.trim() ?? '';

/** Whether one of the songs is the one of that row. */
export function isAmong(signature: string, songs: WantedTrack[]): boolean {
  const shown = tokensOf(signature);
  return songs.some(({ artist, title }) => {
    const tokens = tokensOf(`${artist} ${title}`);
    // Half of a song's words, rounded up, are enough: of the five in "Blue Fox Night Train Home",
    // three must be shown. A song without usable words has to be ruled out, since 0 >= 0 would
    // match any row.
    const known = [...tokens].filter((token) => shown.has(token)).length;
    return tokens.size > 0 && known >= Math.ceil(tokens.size / 2);
  });
}

function tokensOf(text: string): Set<string> {
  // NFD splits "é" into "e" and a mark, which is then dropped, so "Café" and "cafe" give the same
  // token.
  const words = text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u);
  return new Set(words.filter((word) => word.length >= 2 && word !== 'feat' && word !== 'ft'));
}
