/*
 * Keeps the name, the choice between whole playlist and sections, and the unticked sections, and
 * derives the rest anew on each render. The chosen matches feed both the validation and
 * toPlaylist, which builds what is exported.
 */
import { useMemo, useState } from 'react';
import {
  type ExportTimelineSection,
  type MatchedTrack,
  matchSections,
  selectedMatches,
  toChildCrates,
  toExportTrack,
  uniqueFiles,
  validateExportTracks,
} from './export-tracks';

/** What the user decides about an export, and what follows from it. */
export function useExportForm(
  playlistName: string,
  tracks: readonly MatchedTrack[],
  timelineSections: readonly ExportTimelineSection[] = [],
) {
  const [name, setName] = useState(playlistName);
  const [includesAll, setIncludesAll] = useState(true);
  // Holds what is off, not what is on, so a section that turns up later starts ticked.
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set());

  const all = useMemo(() => selectedMatches(tracks), [tracks]);
  const sections = useMemo(() => matchSections(timelineSections, tracks), [timelineSections, tracks]);
  const ticked = sections.filter(({ id, matches }) => matches.length > 0 && !unticked.has(id));
  const isWhole = sections.length === 0 || includesAll;
  // The whole playlist keeps its duplicates and empty paths, so that validation can number the
  // matches by their place. Sections have lost both already, but two of them can share a file.
  const chosen = isWhole ? all : uniqueFiles(ticked.flatMap(({ matches }) => matches));

  const toggleSection = (id: string) => {
    const changed = new Set(unticked);
    // delete returns false when the id was not in the set, and then it is added.
    if (!changed.delete(id)) changed.add(id);
    setUnticked(changed);
  };

  return {
    name,
    setName,
    exportName: name.trim() || playlistName || 'Playlist',
    all,
    sections,
    ticked,
    includesAll,
    setIncludesAll,
    toggleSection,
    /** Crates, playlists or files in each target. */
    itemCount: (includesAll ? 1 : 0) + ticked.length,
    chosen,
    ...validateExportTracks(chosen),
    toPlaylist: () => ({
      playlistName: name.trim() || playlistName || 'Playlist',
      tracks: uniqueFiles(chosen).map(toExportTrack),
      includeParent: isWhole,
      ...(sections.length > 0 && { childCrates: toChildCrates(ticked) }),
    }),
  };
}

export type ExportFormState = ReturnType<typeof useExportForm>;
