/*
 * Turns stored clusters of duplicate pairs into what is shown of them. Both public methods first
 * read the pairs and the distinct files of the clusters through the worker, then describe each
 * file from the library, the DJ programs and the drive. The parts are joined again by cluster id
 * and path. What the scan stored with a pair is the base, and newer knowledge is laid over it.
 */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { withAudioMatches } from '../../../common/audio-matches';
import { runWithConcurrency } from '../../../common/concurrency';
import type {
  ClusterGroupScore,
  ClusterTrack,
  ClusterTrackMetadata,
  DuplicateClusterView,
  DuplicateGroupStatus,
  EnrichedDuplicateGroup,
  PairTrackMetadata,
} from '../../../common/duplicates';
import type { TrackTags } from '../../../common/library';
import type { DataSource } from '../../database/data-source';
import { LISTED } from '../../database/listed';
import { fromStoredTime } from '../../database/stored-time';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { askDrive } from '../../files/drive-calls';
import { logger } from '../../logger';
import type { TrackPrograms } from './track-programs';

export type StoredCluster = Pick<DuplicateClusterView, 'scanId' | 'confidence' | 'avgConfidenceScore'> & { id: number };

interface StoredPair extends ClusterGroupScore {
  clusterId: number;
  status: DuplicateGroupStatus;
}

/** A file of a cluster as the first of its pairs names it. */
interface NamedFile {
  clusterId: number;
  path: string;
  /** Null when the track has left the library. */
  trackId: number | null;
  /**
   * What the scan stored with the pair, which may be older than the tags in the library.
   */
  metadata: PairTrackMetadata;
}

/**
 * The volume's columns are null when the track's folder belongs to no volume.
 */
interface LibraryTrack {
  id: number;
  tags: string | null;
  volumeId: number | null;
  volumeName: string | null;
  isOnline: number | null;
}

/**
 * Limits how many files are described at once, and with it the calls that wait for drives.
 */
const FILES_AT_A_TIME = 10;

const PAIRS = `SELECT id, clusterId, status, track1Path, track2Path, confidenceScore, confidence,
    artistScore, titleScore, bpmScore, fingerprintScore
  FROM duplicate_groups WHERE clusterId IN ${LISTED} ORDER BY id`;
/**
 * The side is part of column names, which cannot be bound as parameters, so its type allows just 1
 * and 2.
 */
const sideOfPairs = (side: 1 | 2) => `SELECT id, clusterId, track${side}Path AS path, track${side}Id AS trackId,
  track${side}Metadata AS metadata FROM duplicate_groups WHERE clusterId IN ${LISTED}`;
/**
 * With a lone min() SQLite takes the other columns from the row that has the minimum. A file in
 * pairs 4 and 9 so gets the track id and metadata of pair 4.
 */
const FILES = `SELECT clusterId, path, trackId, metadata, min(id) FROM (${sideOfPairs(1)} UNION ALL ${sideOfPairs(2)})
  GROUP BY clusterId, path`;

/** Puts together what the cards of the duplicates show. */
export class ClusterViews {
  readonly #db: DataSource;
  /** Hundreds of songs can share one name, such as "Track 1": their pairs are too many for the main thread. */
  readonly #worker: SqlQueryRunner;
  readonly #programs: TrackPrograms;

  constructor(db: DataSource, worker: SqlQueryRunner, programs: TrackPrograms) {
    this.#db = db;
    this.#worker = worker;
    this.#programs = programs;
  }

  /** Leaves out clusters of which fewer than two files are still in the library. */
  async build(clusters: StoredCluster[], { withHiddenDate = false } = {}): Promise<DuplicateClusterView[]> {
    const ids = clusters.map(({ id }) => id);
    const [pairs, files] = await Promise.all([this.#findPairs(ids), this.#findFiles(ids)]);
    const hiddenDates = withHiddenDate ? this.#findHiddenDates(ids) : undefined;
    const tracks = await this.#describe(files);
    return clusters.flatMap(({ id, scanId, confidence, avgConfidenceScore }) => {
      const groups = pairs.filter(({ clusterId }) => clusterId === id);
      // A file of another cluster gives false and one that has left the library gives undefined.
      // Both become an empty list, which flatMap drops.
      const shown = files.flatMap(({ clusterId, path }) => (clusterId === id && tracks.get(path)) || []);
      // The count shown comes from the files that are left, not from the stored cluster: of three
      // files with one gone, two are counted. The groups still hold all stored pairs.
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
    const [pairs, files] = await Promise.all([this.#findPairs(clusterIds), this.#findFiles(clusterIds)]);
    const tracks = await this.#describe(files);
    // Files that have left the library have no description, so their pairs fall back on what the
    // scan stored.
    const stored = new Map(files.map(({ path, metadata }) => [path, metadata]));
    const describe = (path: string) => ({ path, metadata: tracks.get(path)?.metadata ?? stored.get(path) ?? {} });
    // Every cluster asked for gets a list, which stays empty when it has no pairs.
    const enriched: Record<number, EnrichedDuplicateGroup[]> = Object.fromEntries(clusterIds.map((id) => [id, []]));
    for (const { id: groupId, clusterId, confidence, confidenceScore, status, ...pair } of pairs) {
      const [track1, track2] = [describe(pair.track1Path), describe(pair.track2Path)];
      enriched[clusterId]?.push({ groupId, clusterId, track1, track2, confidence, confidenceScore, status });
    }
    return enriched;
  }

  #findPairs(clusterIds: number[]): Promise<StoredPair[]> {
    return this.#worker.query<StoredPair>(PAIRS, [JSON.stringify(clusterIds)]);
  }

  async #findFiles(clusterIds: number[]): Promise<NamedFile[]> {
    const ids = JSON.stringify(clusterIds);
    // The list of ids is bound twice, once for each side of the pairs.
    const rows = await this.#worker.query<Omit<NamedFile, 'metadata'> & { metadata: string }>(FILES, [ids, ids]);
    return rows.map((file) => ({ ...file, metadata: JSON.parse(file.metadata) }));
  }

  /** When the first pair of each cluster was hidden. */
  #findHiddenDates(clusterIds: number[]): Map<number, string> {
    // Hidden pairs are matched by their two paths in the same order as in the group, not by track
    // ids.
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
    const ids = files.flatMap(({ trackId }) => trackId ?? []);
    // Deleted tracks are not found here, which is how their files drop out below.
    const known = new Map(this.#findTracks(ids).map((track) => [track.id, track]));
    const programs = this.#programs.summarize(ids);
    const tracks = await runWithConcurrency(
      files,
      async ({ path, trackId, metadata }): Promise<ClusterTrack[]> => {
        const track = trackId !== null && known.get(trackId);
        if (!track) return [];
        const djAppsData = programs.get(trackId) ?? [];
        // Later parts win: the scan's metadata, then the library's tags, the volume, and last the
        // size and date from the drive. A volume known to be offline is not asked. Null means that
        // no volume is known, and the file is still looked at.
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
    // Keyed by path alone, so a file that stands in several clusters has one description for all
    // of them.
    return new Map(tracks.flat().map((track) => [track.path, track]));
  }

  /**
   * The left joins keep tracks without a folder or volume. Inner joins would make their files
   * vanish from the clusters.
   */
  #findTracks(ids: number[]): LibraryTrack[] {
    return this.#db.query<LibraryTrack>(
      `SELECT t.id, tags, v.id AS volumeId, volumeName, isOnline FROM tracks t
      LEFT JOIN folders f ON f.id = folderId LEFT JOIN volumes v ON v.id = volumeId
      WHERE t.id IN ${LISTED} AND isDeleted = 0`,
      [JSON.stringify(ids)],
    );
  }
}

/**
 * Takes the first artist only. Each key is there even when the tag is missing, so an undefined
 * value here replaces the one from the scan.
 */
function describeTags(text: string | null): ClusterTrackMetadata {
  const { title, artist, album, key, genre, year, bitrate }: TrackTags = JSON.parse(text ?? '{}');
  return { title, artist: artist?.[0], album, key, genre, year, bitrate };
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
    // A missing file or a failing drive must not break the whole list. The empty result overwrites
    // nothing, so the scan's file size remains.
    logger.debug(`Could not stat file: ${path}`);
    return {};
  }
}

/**
 * Takes off the two fields that serve to sort pairs into clusters and are no part of the scores.
 */
const toScores = ({ clusterId: _, status: __, ...scores }: StoredPair): ClusterGroupScore => scores;

/** The file that most work went into comes first, then the one of the best quality. */
function byWorth(one: ClusterTrack, other: ClusterTrack): number {
  const values: ((metadata: ClusterTrackMetadata) => number)[] = [
    ({ cueCount = 0, loopCount = 0 }) => cueCount + loopCount,
    ({ bitrate = 0 }) => bitrate,
    ({ fileSize = 0 }) => fileSize,
  ];
  // The first value that differs decides, and a missing one counts as 0. A file with 2 cues at 128
  // goes before one without cues at 320, because the bitrate is not compared any more.
  for (const worthOf of values) {
    const difference = worthOf(other.metadata) - worthOf(one.metadata);
    if (difference !== 0) return difference;
  }
  // Equal files are ordered by path, so that the order does not depend on how the rows came.
  return one.path.localeCompare(other.path);
}
