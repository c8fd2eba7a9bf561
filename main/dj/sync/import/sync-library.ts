import type { DjProgramSlug } from '../../../../common/dj';
import type { DataSource } from '../../../database/data-source';
import { ShortWrites } from '../../../database/short-writes';
import { RunningPrograms } from '../../detection/running-programs';
import type { LocationOf, ProgramLocation } from '../program-sync';
import { DjTrackMatcher } from './track-matcher';

/** Our library during one pass over those of the DJ programs, and what is found out once for the whole pass. */
export class SyncLibrary {
  readonly db: DataSource;
  readonly writes: ShortWrites;
  readonly locations: readonly ProgramLocation[];
  readonly programs: Pick<RunningPrograms, 'isSeratoRunning' | 'isVirtualDJRunning'>;
  #matcher: Promise<DjTrackMatcher> | undefined;

  constructor(
    db: DataSource,
    locations: readonly ProgramLocation[],
    programs: Pick<RunningPrograms, 'isSeratoRunning' | 'isVirtualDJRunning'> = new RunningPrograms(process.platform),
  ) {
    this.db = db;
    this.writes = new ShortWrites(db);
    this.locations = locations;
    this.programs = programs;
  }

  get matcher(): Promise<DjTrackMatcher> {
    this.#matcher ??= DjTrackMatcher.load(this.db);
    return this.#matcher;
  }

  /** The libraries of one program that are there, always in the same order. */
  locationsOf<Slug extends DjProgramSlug>(program: Slug): LocationOf<Slug>[] {
    return this.locations.filter(({ slug }) => slug === program) as LocationOf<Slug>[];
  }

  /** Whatever a sync writes goes through here, so that nobody waits long for the library. */
  write<Item>(items: Iterable<Item>, write: (item: Item) => void): Promise<void> {
    return this.writes.writeAll(items, write);
  }
}
