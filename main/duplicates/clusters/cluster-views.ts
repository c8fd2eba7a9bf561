import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { asc, inArray } from 'drizzle-orm';
import { withAudioMatches } from '../../../common/audio-matches';
import type {
  ClusterGroupScore,
  ClusterTrack,
  ClusterTrackMetadata,
  DuplicateClusterView,
  DuplicateGroup,
  EnrichedDuplicateGroup,
  PairTrackMetadata,
} from '../../../common/duplicates';
import type { TrackTags } from '../../../common/library';
import { runWithConcurrency } from '../../concurrency';
import type { DataSource } from '../../database/data-source';
import { fromStoredTime } from '../../database/stored-time';
import { duplicateGroups } from '../../database/tables/duplicates';
import { askDrive } from '../../files/drive-calls';
import { logger } from '../../logger';
import type { TrackPrograms } from './track-programs';

export type StoredCluster = Pick<DuplicateClusterView, 'scanId' | 'confidence' | 'avgConfidenceScore'> & { id: number };

/** A file of a cluster as one of its pairs names it. */
interface NamedFile {
  path: string;
  trackId: number;
  metadata: PairTrackMetadata;
}

interface LibraryTrack {
  id: number;
  tags: string | null;
  volumeId: number | null;
  volumeName: string | null;
  isOnline: number | null;
}

const FILES_AT_A_TIME = 10;
const LISTED = '(SELECT value FROM json_each(?))';

/** Puts together what the cards of the duplicates show. */
export class ClusterViews {
  readonly #db: DataSource;
  readonly #programs: TrackPrograms;

  constructor(db: DataSource, programs: TrackPrograms) {
    this.#db = db;
    this.#programs = programs;
  }

  /** Leaves out clusters of which fewer than two files are still in the library. */
  async build(clusters: StoredCluster[], { withHiddenDate = false } = {}): Promise<DuplicateClusterView[]> {
    const ids = clusters.map(({ id }) => id);
    const pairs = this.#findPairs(ids);
    const hiddenDates = withHiddenDate ? this.#findHiddenDates(ids) : undefined;
    const tracks = await this.#describe(filesOf(pairs));
    return clusters.flatMap(({ id, scanId, confidence, avgConfidenceScore }) => {
      const groups = pairs.filter(({ clusterId }) => clusterId === id);
      const shown = filesOf(groups).flatMap(({ path }) => tracks.get(path) ?? []);
      if (shown.length < 2) return [];
      const hiddenDate = hiddenDates?.get(id);
      return withAudioMatches({
        id: String(id),
        scanId,
        confidence,
        avgConfidenceScore,
        trackCount: shown.length,
        tracks: shown.sort(byWorth),
        groupIds: groups.map((group) => group.id),
        groups: groups.map(toScores),
        ...(hiddenDate && { hiddenDate }),
      });
    });
  }

  /** The pairs of some clusters, by cluster id, with what is known of their files today. */
  async enrichPairs(clusterIds: number[]): Promise<Record<number, EnrichedDuplicateGroup[]>> {
    const pairs = this.#findPairs(clusterIds);
    const tracks = await this.#describe(filesOf(pairs));
    const describe = (path: string, metadata: PairTrackMetadata) => ({
      path,
      metadata: tracks.get(path)?.metadata ?? metadata,
    });
    const enriched: Record<number, EnrichedDuplicateGroup[]> = Object.fromEntries(clusterIds.map((id) => [id, []]));
    for (const { id: groupId, clusterId, confidence, confidenceScore, status, ...pair } of pairs) {
      const track1 = describe(pair.track1Path, pair.track1Metadata);
      const track2 = describe(pair.track2Path, pair.track2Metadata);
      const group = { groupId, clusterId, track1, track2, confidence, confidenceScore, status };
      if (clusterId !== null) enriched[clusterId]?.push(group);
    }
    return enriched;
  }

  #findPairs(clusterIds: number[]): DuplicateGroup[] {
    return this.#db.orm
      .select()
      .from(duplicateGroups)
      .where(inArray(duplicateGroups.clusterId, clusterIds))
      .orderBy(asc(duplicateGroups.id))
      .all();
  }

  /** When the first pair of each cluster was hidden. */
  #findHiddenDates(clusterIds: number[]): Map<number, string> {
    const rows = this.#db.query<{ clusterId: number; hiddenAt: string }>(
      `SELECT clusterId, min(h.createdAt) AS hiddenAt FROM duplicate_groups g
      JOIN duplicate_hidden h ON h.track1Path = g.track1Path AND h.track2Path = g.track2Path
      WHERE clusterId IN ${LISTED} GROUP BY clusterId`,
      [JSON.stringify(clusterIds)],
    );
    return new Map(rows.map(({ clusterId, hiddenAt }) => [clusterId, fromStoredTime(hiddenAt).toISOString()]));
  }

  /** By path, without files that have left the library. */
  async #describe(files: NamedFile[]): Promise<Map<string, ClusterTrack>> {
    const ids = files.map(({ trackId }) => trackId);
    const known = new Map(this.#findTracks(ids).map((track) => [track.id, track]));
    const programs = this.#programs.summarize(ids);
    const tracks = await runWithConcurrency(
      files,
      async ({ path, trackId, metadata }): Promise<ClusterTrack[]> => {
        const track = known.get(trackId);
        if (!track) return [];
        const djAppsData = programs.get(trackId) ?? [];
        const described = {
          ...metadata,
          ...describeTags(track.tags),
          ...describeVolume(track),
          djAppsData,
          cueCount: djAppsData.reduce((sum, { cueCount }) => sum + cueCount, 0),
          loopCount: djAppsData.reduce((sum, { loopCount }) => sum + loopCount, 0),
          fileName: basename(path),
          ...(track.isOnline !== 0 && (await describeFile(path))),
        };
        return [{ path, trackId, metadata: described }];
      },
      FILES_AT_A_TIME,
    );
    return new Map(tracks.flat().map((track) => [track.path, track]));
  }

  #findTracks(ids: number[]): LibraryTrack[] {
    return this.#db.query<LibraryTrack>(
      `SELECT t.id, tags, v.id AS volumeId, volumeName, isOnline FROM tracks t
      LEFT JOIN folders f ON f.id = folderId LEFT JOIN volumes v ON v.id = volumeId
      WHERE t.id IN ${LISTED} AND isDeleted = 0`,
      [JSON.stringify(ids)],
    );
  }
}

/** Each file once, in the order in which the pairs name them. */
function filesOf(pairs: DuplicateGroup[]): NamedFile[] {
  const files = new Map<string, NamedFile>();
  const add = (path: string, trackId: number | null, metadata: PairTrackMetadata) => {
    if (trackId !== null && !files.has(path)) files.set(path, { path, trackId, metadata });
  };
  for (const pair of pairs) {
    add(pair.track1Path, pair.track1Id, pair.track1Metadata);
    add(pair.track2Path, pair.track2Id, pair.track2Metadata);
  }
  return [...files.values()];
}

function describeTags(text: string | null): ClusterTrackMetadata {
  const { album, key, genre, year, bitrate }: TrackTags = JSON.parse(text ?? '{}');
  return { album, key, genre, year, bitrate };
}

function describeVolume({ volumeId, volumeName, isOnline }: LibraryTrack): ClusterTrackMetadata {
  return volumeId === null ? {} : { volumeId, volumeName: volumeName ?? '', isVolumeOffline: isOnline === 0 };
}

/** Nothing when the file cannot be looked at: what the scan knew of it still stands. */
async function describeFile(path: string): Promise<ClusterTrackMetadata> {
  try {
    const { size, mtime } = await askDrive(path, () => stat(path));
    return { fileSize: size, lastModified: mtime.toISOString() };
  } catch {
    logger.debug(`Could not stat file: ${path}`);
    return {};
  }
}

function toScores(pair: DuplicateGroup): ClusterGroupScore {
  const { id, track1Path, track2Path, confidenceScore, confidence } = pair;
  const { artistScore, titleScore, bpmScore, fingerprintScore } = pair;
  const scores = { artistScore, titleScore, bpmScore, fingerprintScore };
  return { id, track1Path, track2Path, confidenceScore, confidence, ...scores };
}

/** The file that most work went into comes first, then the one of the best quality. */
function byWorth(one: ClusterTrack, other: ClusterTrack): number {
  const values: ((metadata: ClusterTrackMetadata) => number)[] = [
    ({ cueCount = 0, loopCount = 0 }) => cueCount + loopCount,
    ({ bitrate = 0 }) => bitrate,
    ({ fileSize = 0 }) => fileSize,
  ];
  for (const worthOf of values) {
    const difference = worthOf(other.metadata) - worthOf(one.metadata);
    if (difference !== 0) return difference;
  }
  return one.path.localeCompare(other.path);
}
