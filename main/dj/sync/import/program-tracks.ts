import type { DjAppSyncResult } from '../../../../common/dj-sync';
import type { ProgramLocation } from '../program-sync';
import { grouped, type SayProgress, share } from '../sync-report';
import type { SyncLibrary } from './sync-library';
import { type ProgramTrack, TrackDataImport } from './track-data-import';
import { type DjTrackMatcher, normalizePath } from './track-matcher';

interface TrackImport<Track> {
  library: SyncLibrary;
  location: ProgramLocation;
  programId: number;
  tracks: Track[];
  say: SayProgress;
}

/** Brings in what VirtualDJ or djay Pro holds for the tracks of the library. Yields it by the tracks' ids. */
export async function importTracks<Track extends ProgramTrack>(
  { library, location, programId, tracks, say }: TrackImport<Track>,
  result: DjAppSyncResult,
): Promise<Map<number, Track>> {
  result.tracksFound = tracks.length;
  say('database', 20, `Matching ${tracks.length} tracks...`);
  const matcher = await library.matcher;
  const paths = [...new Set(tracks.map(({ filePath }) => filePath))];
  const matches = await matcher.findMatchingTracks(paths, (done, total) => {
    const message = `Matching database (${grouped(done)}/${grouped(total)} tracks)`;
    say('database', 20 + share(done, total, 18), message, { tracksProcessed: done });
  });
  result.tracksMatched = matches.size;

  say('markers', 40, 'Importing cue points and loops...');
  const selected = selectTracks(tracks, matches, matcher);
  const trackData = new TrackDataImport(library, location, programId);
  const imported = await trackData.importTrackData(selected, (done, total, currentFile) => {
    const message = `Processing track ${done}/${total}...`;
    say('markers', 40 + share(done, total, 25), message, { tracksProcessed: done, currentFile });
  });
  result.cuePointsImported = imported.cuePoints;
  result.loopsImported = imported.loops;
  result.errors.push(...imported.errors);
  return selected;
}

/** Programs keep entries of files that were moved or deleted. Such a one gives way to that of the track itself. */
function selectTracks<Track extends ProgramTrack>(
  tracks: readonly Track[],
  matches: ReadonlyMap<string, number>,
  matcher: Pick<DjTrackMatcher, 'findTrackAt'>,
): Map<number, Track> {
  const selected = new Map<number, Track>();
  const exact = new Set<number>();
  for (const track of tracks) {
    const trackId = matches.get(track.filePath);
    if (trackId === undefined) continue;
    const isExact = matcher.findTrackAt(track.filePath) !== undefined;
    if (exact.has(trackId) && !isExact) continue;
    if (isExact) exact.add(trackId);
    selected.set(trackId, track);
  }
  return selected;
}

/** The program's entry of one file, whose path it may have with other folders before it. */
export function findTrack<Track extends { filePath: string }>(tracks: Track[], filePath: string): Track | undefined {
  const exact = normalizePath(filePath);
  const wanted = `/${exact.toLowerCase()}`;
  let same: Track | undefined;
  let similar: Track | undefined;
  for (const track of tracks) {
    const stored = normalizePath(track.filePath);
    // Where capitals tell two files apart, both can be there.
    if (stored === exact) return track;
    const path = `/${stored.toLowerCase()}`;
    if (path === wanted) same ??= track;
    else if (path.endsWith(wanted) || wanted.endsWith(path)) similar ??= track;
  }
  return same ?? similar;
}
