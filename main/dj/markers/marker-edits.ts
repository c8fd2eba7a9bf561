/*
 * Carries out single edits of cue points and loops, each along the same path: find the owning row,
 * check the edit, change the marker rows, then mark the data as edited and schedule the
 * write-back. For Serato, the first step also takes in what the track's file has by now, so slots
 * and ids are looked up after it. That step holds the only await of an edit. What follows runs in
 * one go, and no other edit can take a slot between the check and the insert.
 */
import { and, eq, ne } from 'drizzle-orm';
import {
  type CuePointView,
  DJ_PROGRAM_NAMES,
  type DjProgramSlug,
  type DjRequests,
  type LoopView,
} from '../../../common/dj';
import { errorOf } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import type { DataSource } from '../../database/data-source';
import { type DjApp, djApps, djCuePoints, djLoops, djTrackData } from '../../database/tables/dj-programs';
import { programId } from '../program-rows';
import { markEdited } from '../serato/markers/marker-store';
import type { FileMarkers } from './file-markers';
import { clampPositionMs, resolveSlotIndex, slotLimits, validateLoopBounds } from './marker-rules';
import { toCuePointView, toLoopView } from './marker-views';
import type { MarkerWriteBack } from './marker-write-back';

type Edit<Name extends keyof DjRequests> = Parameters<DjRequests[Name]>[0];

/** The row that the markers of one track and program hang on. */
interface MarkerOwner {
  /**
   * The id of the dj_track_data row, which markers refer to, not that of the track.
   */
  dataId: number;
  trackId: number;
  slug: DjProgramSlug;
}

interface Collaborators {
  fileMarkers: Pick<FileMarkers, 'takeIn'>;
  writeBack: Pick<MarkerWriteBack, 'scheduleWriteBack'>;
}

const DEFAULT_CUE_COLOR = '#CC0000';

/** Changes the cue points and loops that the library keeps for a track and program. Fails with the rule that refuses. */
export class MarkerEdits {
  readonly #files: Collaborators;
  readonly #db: DataSource;

  constructor(files: Collaborators, db: DataSource) {
    this.#files = files;
    this.#db = db;
  }

  async addCuePoint(edit: Edit<'dj:track:add-cue-point'>): Promise<CuePointView> {
    const { program, owner } = await this.#prepareRow(edit.trackId, edit.djAppSlug);
    const taken = this.#db.orm
      .select({ index: djCuePoints.index })
      .from(djCuePoints)
      .where(eq(djCuePoints.djTrackDataId, owner.dataId))
      .all();
    // The taken slots were read after the file was taken in, so a slot that Serato has filled
    // meanwhile counts as taken.
    const index = freeSlot(taken, slotLimits(program.config).cuePoints, edit.index);
    const row = this.#db.orm
      .insert(djCuePoints)
      .values({
        djTrackDataId: owner.dataId,
        index,
        positionMs: this.#position(edit.positionMs, owner.trackId),
        color: edit.color || DEFAULT_CUE_COLOR,
        name: edit.name || null,
      })
      .returning()
      .get();
    this.#carryOut(owner);
    return toCuePointView(row);
  }

  async updateCuePoint({ cuePointId, updates }: Edit<'dj:track:update-cue-point'>): Promise<CuePointView> {
    const owner = await this.#prepareMarker(djCuePoints, cuePointId);
    // Only members that were sent become changes, since spreading false adds nothing. An empty
    // name clears the stored one: { name: '' } gives { name: null }, while {} changes nothing.
    const changes = {
      ...(updates.name !== undefined && { name: updates.name || null }),
      ...(updates.color !== undefined && { color: updates.color }),
      ...(updates.positionMs !== undefined && { positionMs: this.#position(updates.positionMs, owner.trackId) }),
    };
    const isThis = eq(djCuePoints.id, cuePointId);
    // Drizzle throws on an update without values, so an empty edit skips it. It is still marked
    // and scheduled like the others.
    if (Object.keys(changes).length > 0) this.#db.orm.update(djCuePoints).set(changes).where(isThis).run();
    this.#carryOut(owner);
    return toCuePointView(found(this.#db.orm.select().from(djCuePoints).where(isThis).get(), djCuePoints));
  }

  async removeCuePoint({ cuePointId }: Edit<'dj:track:remove-cue-point'>): Promise<void> {
    const owner = await this.#prepareMarker(djCuePoints, cuePointId);
    this.#db.orm.delete(djCuePoints).where(eq(djCuePoints.id, cuePointId)).run();
    this.#carryOut(owner);
  }

  async addLoop(edit: Edit<'dj:track:add-loop'>): Promise<LoopView> {
    const { program, owner } = await this.#prepareRow(edit.trackId, edit.djAppSlug);
    const taken = this.#db.orm
      .select({ index: djLoops.index })
      .from(djLoops)
      .where(eq(djLoops.djTrackDataId, owner.dataId))
      .all();
    const index = freeSlot(taken, slotLimits(program.config).loops, edit.index);
    const bounds = this.#bounds(edit.startMs, edit.endMs, owner.trackId);
    const isActive = edit.activate ?? false;
    // Switching off the other loops and storing the new one succeed or fail together. Otherwise a
    // failed insert would leave the track without its active loop.
    const row = this.#db.transaction(() => {
      if (isActive) this.#switchOffLoops(owner);
      return this.#db.orm
        .insert(djLoops)
        .values({ djTrackDataId: owner.dataId, index, ...bounds, name: edit.name || null, isActive })
        .returning()
        .get();
    });
    this.#carryOut(owner);
    return toLoopView(row);
  }

  async updateLoop({ loopId, updates }: Edit<'dj:track:update-loop'>): Promise<LoopView> {
    const owner = await this.#prepareMarker(djLoops, loopId);
    const isThis = eq(djLoops.id, loopId);
    const loop = found(this.#db.orm.select().from(djLoops).where(isThis).get(), djLoops);
    const { startMs, endMs, name, isActive } = updates;
    const isMoved = startMs !== undefined || endMs !== undefined;
    // A lock guards bounds and name, even if the sent value equals the stored one. Switching a
    // locked loop on or off stays possible.
    if (loop.isLocked && (isMoved || name !== undefined)) throw new Refusal('loop-locked');
    // A bound that was not sent comes from the stored loop, so that the pair is checked as a
    // whole: for a loop from 1000 to 5000, an edit with only endMs 9000 is checked as 1000 to
    // 9000.
    const changes = {
      ...(isMoved && this.#bounds(startMs ?? loop.startMs, endMs ?? loop.endMs, owner.trackId)),
      ...(name !== undefined && { name: name || null }),
      ...(isActive !== undefined && { isActive }),
    };
    const row = this.#db.transaction(() => {
      // Runs only when this loop is switched on, and spares the loop itself.
      if (isActive) this.#switchOffLoops(owner, loopId);
      if (Object.keys(changes).length === 0) return loop;
      return this.#db.orm.update(djLoops).set(changes).where(isThis).returning().get();
    });
    this.#carryOut(owner);
    return toLoopView(row);
  }

  async removeLoop({ loopId }: Edit<'dj:track:remove-loop'>): Promise<void> {
    const owner = await this.#prepareMarker(djLoops, loopId);
    const isThis = eq(djLoops.id, loopId);
    const loop = found(this.#db.orm.select().from(djLoops).where(isThis).get(), djLoops);
    // Checked on the row as it is after the file was taken in, so a lock that came from there
    // counts too.
    if (loop.isLocked) throw new Refusal('loop-locked');
    this.#db.orm.delete(djLoops).where(isThis).run();
    this.#carryOut(owner);
  }

  /** The row for new markers, with what the track's file has by now. */
  async #prepareRow(trackId: number, slug: DjProgramSlug): Promise<{ program: DjApp; owner: MarkerOwner }> {
    // The slug's type does not hold at runtime. Object.hasOwn also turns down inherited names such
    // as toString, which the in operator would let through.
    if (!Object.hasOwn(DJ_PROGRAM_NAMES, slug)) throw new Refusal('no-dj-app', { program: slug });
    const isProgram = eq(djApps.id, programId(this.#db, slug));
    const program = this.#db.orm.select().from(djApps).where(isProgram).get();
    if (!program) throw new Error(`No row could be stored for ${DJ_PROGRAM_NAMES[slug]}`);
    // Has to come before the callers read the taken slots. When the file cannot be read, takeIn
    // stores nothing and the edit goes on with what the library has.
    if (slug === 'serato') await this.#files.fileMarkers.takeIn(trackId);
    const row = { trackId, djAppId: program.id };
    // The row can exist already, also because takeIn has just stored it. A skipped insert returns
    // no row, so the id is selected separately.
    this.#db.orm.insert(djTrackData).values(row).onConflictDoNothing().run();
    const isThis = and(eq(djTrackData.trackId, trackId), eq(djTrackData.djAppId, program.id));
    const data = this.#db.orm.select({ id: djTrackData.id }).from(djTrackData).where(isThis).get();
    if (!data) throw new Error(`No DJ data could be stored for track ${trackId}`);
    return { program, owner: { dataId: data.id, trackId, slug } };
  }

  /** What the file has by now can have taken the marker's place. */
  async #prepareMarker(table: MarkerTable, id: number): Promise<MarkerOwner> {
    // Looked up twice for Serato: first to learn which track's file to take in, then again because
    // this can have removed the marker. In that case the second lookup refuses the edit.
    const owner = this.#findOwner(table, id);
    if (owner.slug !== 'serato') return owner;
    await this.#files.fileMarkers.takeIn(owner.trackId);
    return this.#findOwner(table, id);
  }

  #findOwner(table: MarkerTable, id: number): MarkerOwner {
    const owner = this.#db.orm
      .select({ dataId: djTrackData.id, trackId: djTrackData.trackId, slug: djApps.slug })
      .from(table)
      .innerJoin(djTrackData, eq(djTrackData.id, table.djTrackDataId))
      .innerJoin(djApps, eq(djApps.id, djTrackData.djAppId))
      .where(eq(table.id, id))
      .get();
    return found(owner, table);
  }

  /**
   * Reaches only loops of the same track and program. Ids that SQLite assigns start at 1, so the
   * default of 0 spares none.
   */
  #switchOffLoops({ dataId }: MarkerOwner, exceptId = 0): void {
    const isOther = and(eq(djLoops.djTrackDataId, dataId), eq(djLoops.isActive, true), ne(djLoops.id, exceptId));
    this.#db.orm.update(djLoops).set({ isActive: false }).where(isOther).run();
  }

  #position(positionMs: number, trackId: number): number {
    // NaN and the infinities are refused here, while finite numbers go on to be clamped.
    if (!Number.isFinite(positionMs)) throw new Refusal('cue-number');
    return clampPositionMs(positionMs, this.#duration(trackId));
  }

  #bounds(start: number, end: number, trackId: number) {
    const bounds = validateLoopBounds(start, end, this.#duration(trackId));
    // The rule returns its error as a value. Throwing it here ends the edit before any loop is
    // changed.
    if ('error' in bounds) throw errorOf(bounds);
    return bounds;
  }

  /** Undefined when it is not known. */
  #duration(trackId: number): number | undefined {
    const [track] = this.#db.query<{ tags: string | null }>('SELECT tags FROM tracks WHERE id = ?', [trackId]);
    const { duration } = JSON.parse(track?.tags ?? '{}') as TrackTags;
    // Tags hold seconds and markers milliseconds: 245.3 becomes 245300. A missing track, missing
    // tags and a duration of 0 all count as unknown.
    return duration ? Math.round(duration * 1000) : undefined;
  }

  #carryOut({ dataId, trackId, slug }: MarkerOwner): void {
    // Nothing is awaited between the change and this mark, so no takeIn can start in between and
    // miss that the track has unwritten edits.
    markEdited(this.#db, dataId);
    this.#files.writeBack.scheduleWriteBack(trackId, slug);
  }
}

type MarkerTable = typeof djCuePoints | typeof djLoops;

/**
 * The table decides which refusal is thrown for a missing row.
 */
function found<Row>(row: Row | undefined, table: MarkerTable): Row {
  if (!row) throw new Refusal(table === djCuePoints ? 'cue-gone' : 'loop-gone');
  return row;
}

/**
 * Turns the rule's error value into a throw, so callers get a usable index or none. The limit
 * depends on the program and on the kind of marker.
 */
function freeSlot(taken: { index: number }[], limit: number, requested: number | undefined): number {
  const slot = resolveSlotIndex(new Set(taken.map(({ index }) => index)), limit, requested);
  if ('error' in slot) throw errorOf(slot);
  return slot.index;
}
