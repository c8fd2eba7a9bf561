/*
 * Gathers, for a list of tracks, the cue points, loops and crates that each DJ program has for
 * them. The counts come first and open a summary per program; the crates then join the summary of
 * their program, or open one where there are no counts.
 */
import { DJ_PROGRAM_NAMES, type DjProgramSlug } from '../../../common/dj';
import type { DjAppTrackSummary } from '../../../common/duplicates';
import type { DataSource } from '../../database/data-source';
import type { CrateRepository } from '../../dj/crates/crate-repository';

interface MarkerCounts {
  trackId: number;
  djAppSlug: DjProgramSlug;
  cueCount: number;
  loopCount: number;
}

/** Tells what the DJ programs hold for some tracks, and so what could be lost with them. */
export class TrackPrograms {
  readonly #db: DataSource;
  readonly #crates: Pick<CrateRepository, 'getCratesForTracksBulk'>;

  constructor(db: DataSource, crates: Pick<CrateRepository, 'getCratesForTracksBulk'>) {
    this.#db = db;
    this.#crates = crates;
  }

  /**
   * Each id asked for gets an entry, if only an empty list.
   */
  summarize(trackIds: number[]): Map<number, DjAppTrackSummary[]> {
    const summaries = new Map<number, DjAppTrackSummary[]>(trackIds.map((id) => [id, []]));
    for (const { trackId, djAppSlug, ...counts } of this.#countMarkers(trackIds))
      summaries.get(trackId)?.push({ ...emptySummary(djAppSlug), ...counts });
    for (const [trackId, crates] of this.#crates.getCratesForTracksBulk(trackIds)) {
      // The spare list is not put into the map, so crates of a track that was not asked for are
      // dropped.
      const programs = summaries.get(trackId) ?? [];
      for (const crate of crates) {
        let program = programs.find(({ djAppSlug }) => djAppSlug === crate.djAppSlug);
        if (!program) {
          program = emptySummary(crate.djAppSlug);
          programs.push(program);
        }
        program.crates.push(crate);
        program.crateCount += 1;
      }
    }
    return summaries;
  }

  /**
   * The ids travel as one JSON parameter, so a long list needs no more placeholders than a short
   * one.
   */
  #countMarkers(trackIds: number[]): MarkerCounts[] {
    return this.#db.query<MarkerCounts>(
      `SELECT trackId, slug AS djAppSlug,
        (SELECT count(*) FROM dj_cue_points WHERE djTrackDataId = d.id) AS cueCount,
        (SELECT count(*) FROM dj_loops WHERE djTrackDataId = d.id) AS loopCount
      FROM dj_track_data d JOIN dj_apps a ON a.id = djAppId
      WHERE trackId IN (SELECT value FROM json_each(?)) ORDER BY a.id`,
      [JSON.stringify(trackIds)],
    );
  }
}

function emptySummary(djAppSlug: DjProgramSlug): DjAppTrackSummary {
  // The list of crates must be a new one each time, since summarize pushes into it.
  return { djAppSlug, djAppName: DJ_PROGRAM_NAMES[djAppSlug], cueCount: 0, loopCount: 0, crateCount: 0, crates: [] };
}
