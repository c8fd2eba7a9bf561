import type { DjExportChildCrate, DjExportTrack } from '../../../common/dj-export';
import type { TrackTags } from '../../../common/library';

/** A track of the library that may stand for a track of a playlist. */
export interface TrackMatch {
  filePath: string;
  /** The user wants it. */
  isSelected: boolean;
  tags?: Pick<TrackTags, 'fileSize' | 'artist' | 'title' | 'bpm' | 'key' | 'duration'> | null;
}

/** A track of a playlist with all that may stand for it. */
export interface MatchedTrack {
  id: string;
  matches: readonly TrackMatch[];
}

/** A part of an event's timeline. */
export interface ExportTimelineSection {
  id: string;
  name: string;
  /** Ids of the playlist's tracks, not of the library's. */
  trackIds: readonly string[];
}

interface MatchedSection {
  id: string;
  name: string;
  matches: TrackMatch[];
}

export const selectedMatches = (tracks: readonly MatchedTrack[]): TrackMatch[] =>
  tracks.flatMap(({ matches }) => matches.filter(({ isSelected }) => isSelected));

/** Each section with the files that it has, every one once. */
export function matchSections(
  sections: readonly ExportTimelineSection[],
  tracks: readonly MatchedTrack[],
): MatchedSection[] {
  return sections.map(({ id, name, trackIds }) => {
    const ofSection = tracks.filter((track) => trackIds.includes(track.id));
    return { id, name, matches: uniqueFiles(selectedMatches(ofSection)) };
  });
}

/** The first of each file. Those without a file are left out. */
export function uniqueFiles(matches: readonly TrackMatch[]): TrackMatch[] {
  const byPath = new Map<string, TrackMatch>();
  for (const match of matches) if (match.filePath && !byPath.has(match.filePath)) byPath.set(match.filePath, match);
  return [...byPath.values()];
}

export function toExportTrack({ filePath, tags }: TrackMatch): DjExportTrack {
  const { fileSize = 0, artist, title, bpm, key, duration } = tags ?? {};
  return { filePath, fileSize, artist: artist?.join(', ') || undefined, title, bpm, key, duration };
}

export function toChildCrates(sections: readonly MatchedSection[]): DjExportChildCrate[] {
  const filled = sections.filter(({ matches }) => matches.length > 0);
  return filled.map(({ id, name, matches }) => ({ id, name, tracks: matches.map(toExportTrack) }));
}

/** The tracks that can be exported, and the numbers from 1 of those that have no file. */
export function validateExportTracks(matches: readonly TrackMatch[]) {
  const validTracks = matches.filter(({ filePath }) => filePath);
  const withoutFile = matches.flatMap(({ filePath }, index) => (filePath ? [] : index + 1));
  return { isValid: matches.length > 0 && withoutFile.length === 0, validTracks, withoutFile };
}

/** The lines that a playlist file has for these tracks. */
export function buildExportPreview(matches: readonly TrackMatch[]) {
  const clean = (text: string) =>
    text
      .replace(/[\r\n]+/g, ' ')
      .replaceAll('#', '')
      .replaceAll(',', '\\,')
      .trim();
  return matches.map(({ filePath, tags }) => ({
    duration: tags?.duration || -1,
    title: `${clean(tags?.artist?.join(', ') || 'Unknown Artist')} - ${clean(tags?.title || 'Unknown Title')}`,
    filePath,
  }));
}
