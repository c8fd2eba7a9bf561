import type { DjExportTrack } from '../../../common/dj-export';

/** A playlist as most players read it. */
export function buildM3UContent(name: string, tracks: readonly DjExportTrack[]): string {
  const lines = tracks.flatMap(({ duration, artist, title, filePath }) => [
    `#EXTINF:${duration ? Math.round(duration) : -1},${artistAndTitle(artist, title)}`,
    filePath,
  ]);
  return ['#EXTM3U', ...(name ? [`#PLAYLIST:${escapeM3UString(name)}`] : []), ...lines, ''].join('\n');
}

function artistAndTitle(artist: string | undefined, title: string | undefined): string {
  return `${escapeM3UString(artist) || 'Unknown Artist'} - ${escapeM3UString(title) || 'Unknown Title'}`;
}

/** A text takes one line, and a comma or "#" in it means nothing. */
function escapeM3UString(text = ''): string {
  return text
    .replace(/\s+/g, ' ')
    .replace(/[#\p{Cc}]/gu, '')
    .replaceAll(',', '\\,')
    .replace(/ {2,}/g, ' ')
    .trim();
}
