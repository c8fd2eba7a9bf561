/*
 * Stores what the user notes of sets and keeps the lists of venues and event types they choose
 * from. Names are checked before they reach the database, whose unique columns decide whether a
 * name is taken; such conflicts become refusals that the user can understand. Notes on a set are
 * saved as a patch in one transaction, together with the kind of its plays when that changes. Sets
 * are cut anew only when a set appears or disappears through the change.
 */
import { Refusal } from '../../common/refusal';
import {
  type EventTypeInfo,
  SET_KINDS,
  type SetMetadataPatch,
  type SetMetadataView,
  type VenueInfo,
  type VenuePatch,
} from '../../common/set-history';
import type { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { givenFields, savePatch } from './save-patch';

/**
 * Names the four methods used here, so that anything offering these can take the worker's place.
 */
type Worker = Pick<DatabaseWorkerService, 'query' | 'run' | 'transaction' | 'refreshMaterializedSets'>;

/** What the user notes of sets: where and what for they were, how they are called and of which kind they are. */
export class Annotations {
  readonly #db: Worker;

  constructor(db: Worker) {
    this.#db = db;
  }

  listVenues(): Promise<VenueInfo[]> {
    return this.#db.query(`${VENUES} ORDER BY name`);
  }

  async findOrCreateVenueByName(name: string): Promise<VenueInfo> {
    return this.#findOrCreate('venues', VENUES, toName(name, 'venue'));
  }

  async updateVenue(id: number, { name, city, notes, color, timezone }: VenuePatch): Promise<void> {
    if (name !== undefined) toName(name, 'venue');
    // Fields that were not given drop out, while null stays and clears its column.
    const changes = givenFields({ name, city, notes, color, timezone });
    // Without a change there is nothing to put after SET, and the time of the update stays as it
    // was.
    if (changes.length === 0) return;
    // Column names come from the keys of the literal above, values are bound. A patch of { city:
    // 'Berlin' } gives "SET city = ?, updatedAt = ..." with the parameters 'Berlin' and the id.
    const sql = `UPDATE venues SET ${changes.map(([column]) => `${column} = ?`).join()}, updatedAt = datetime('now') WHERE id = ?`;
    await this.#db.run(sql, [...changes.map(([, value]) => value), id]).catch(explainTakenName('venue', name));
  }

  /** Its sets stay, without a venue. */
  async deleteVenue(id: number): Promise<void> {
    await this.#db.run('DELETE FROM venues WHERE id = ?', [id]);
  }

  async listEventTypes(): Promise<EventTypeInfo[]> {
    const types = await this.#db.query<StoredEventType>(`${EVENT_TYPES} ORDER BY isDefault DESC, name`);
    return types.map(toEventType);
  }

  async findOrCreateEventTypeByName(name: string): Promise<EventTypeInfo> {
    return toEventType(
      await this.#findOrCreate<StoredEventType>('event_types', EVENT_TYPES, toName(name, 'event-type')),
    );
  }

  async updateEventType(id: number, name: string): Promise<void> {
    await this.#db
      .run('UPDATE event_types SET name = ? WHERE id = ?', [toName(name, 'event-type'), id])
      .catch(explainTakenName('event-type', name));
  }

  async deleteEventType(id: number): Promise<void> {
    await this.#db.run('DELETE FROM event_types WHERE id = ?', [id]);
  }

  async getSetMetadata(setId: string): Promise<SetMetadataView | null> {
    const [view] = await this.#db.query<SetMetadataView>(METADATA, [setId]);
    return view ?? null;
  }

  /** Another kind takes hold in all statistics before this answers. */
  async setSetMetadata(setId: string, patch: SetMetadataPatch): Promise<SetMetadataView> {
    const { venueId, eventTypeId, customName, notes, kindOverride } = patch;
    // Null passes, as it takes the override away; undefined leaves the kind alone.
    if (kindOverride && ![...SET_KINDS, 'not_a_set'].includes(kindOverride)) {
      throw new Refusal('unknown-kind', { kind: kindOverride });
    }
    const fields = { venueId, eventTypeId, customName, notes, kindOverride };
    const changesKind = kindOverride !== undefined;
    // The order matters: the patch makes sure that the row of notes exists, which the other two
    // statements update or read. In one transaction, notes and plays cannot disagree about the
    // kind.
    await this.#db.transaction([
      savePatch('set_metadata', ['setId', setId], fields),
      { sql: NOTE_MOMENT, params: [setId] },
      ...(changesKind ? [{ sql: APPLY_KIND, params: [setId] }] : []),
    ]);
    const view = await this.getSetMetadata(setId);
    // Reached when the notes vanish between the transaction and this query.
    if (!view) throw new Refusal('notes-gone');
    // Sets that come and go need all of them to be cut anew, which takes seconds after ten years.
    if (changesKind && (view.autoKind === null || kindOverride === 'not_a_set')) {
      // Changing gig to prep never gets here, since APPLY_KIND suffices. Going back from
      // 'not_a_set' does: the set has no row in dj_sets then, so autoKind is null.
      await this.#db.refreshMaterializedSets();
    }
    return view;
  }

  /** The stored name stays when the new one differs only in letter case. */
  async #findOrCreate<Row>(table: 'venues' | 'event_types', rows: string, name: string): Promise<Row> {
    // Inserting first and ignoring a conflict avoids a gap between looking and creating in which
    // another request could add the same name.
    await this.#db.run(`INSERT INTO ${table} (name) VALUES (?) ON CONFLICT DO NOTHING`, [name]);
    // The text in rows must end with its FROM clause, because the condition is appended to it.
    const [row] = await this.#db.query<Row>(`${rows} WHERE name = ?`, [name]);
    // The name can be deleted between the two statements.
    if (!row) throw new Refusal('name-deleted', { name });
    return row;
  }
}

function toName(name: string, what: 'venue' | 'event-type'): string {
  const trimmed = name.trim();
  if (trimmed === '') throw new Refusal(`${what}-unnamed`);
  return trimmed;
}

/** The database only says which column has to be unique. */
function explainTakenName(what: 'venue' | 'event-type', name = '') {
  // Returns a handler for catch. Errors other than a broken unique constraint are passed on
  // unchanged.
  return (error: Error) => {
    if (!error.message.includes('UNIQUE')) throw error;
    throw new Refusal(`${what}-taken`, { name: name.trim() });
  };
}

/**
 * SQLite has no boolean type, so the flag arrives as 0 or 1.
 */
type StoredEventType = Omit<EventTypeInfo, 'isDefault'> & { isDefault: number };

function toEventType({ isDefault, ...type }: StoredEventType): EventTypeInfo {
  return { ...type, isDefault: isDefault === 1 };
}

const VENUES = 'SELECT id, name, city, notes, color, timezone FROM venues';
const EVENT_TYPES = 'SELECT id, name, isDefault FROM event_types';

/**
 * Fills in program and start the first time only; once startedAt is set, later saves keep it. A
 * set that dj_sets does not have changes nothing.
 */
const NOTE_MOMENT = `
UPDATE set_metadata SET djAppId = dj_sets.djAppId, startedAt = dj_sets.startedAt
FROM dj_sets WHERE dj_sets.setId = ? AND dj_sets.setId = set_metadata.setId AND set_metadata.startedAt IS NULL`;

/**
 * An override of 'prep' on an automatic 'gig' writes 'prep' to all plays of the set; with the
 * override null, coalesce brings 'gig' back.
 */
const APPLY_KIND = `
UPDATE dj_play_history SET sessionKind = coalesce(kindOverride, autoKind)
FROM dj_sets JOIN set_metadata USING (setId) WHERE dj_sets.setId = ? AND dj_play_history.setId = dj_sets.setId`;

/** Finds no row for a set that is neither known nor noted. */
const METADATA = `
SELECT asked.setId, venueId, eventTypeId, customName, notes, kindOverride, autoKind
FROM (SELECT ? AS setId) AS asked LEFT JOIN set_metadata USING (setId) LEFT JOIN dj_sets USING (setId)
WHERE set_metadata.setId IS NOT NULL OR dj_sets.setId IS NOT NULL`;
