/*
 * Walks the tracks in order of id, runs one text tool over the chosen fields and yields the texts
 * that it would alter. Being a generator, it queries the next page only when its consumer asks for
 * more. Each change carries the old text and, for a list, the place in it, by which an edit can
 * later be checked against the stored tags.
 */
import type { TrackTags } from '../../../common/library';
import type { TextToolChange, TextToolField, TextToolOperation } from '../../../common/tags';
import type { DataSource } from '../../database/data-source';
import { isListField } from '../change-log/tag-values';
import { toolFor } from './text-tools-service';

export interface PreviewRequest {
  operation: TextToolOperation;
  fields: TextToolField[];
}

interface TrackRow {
  id: number;
  filePath: string;
  tags: string;
}

const PAGE = 1000;

/** All that a text tool would change in the library, a page of tracks at a time. */
export function* findChanges(db: DataSource, { operation, fields }: PreviewRequest): Generator<TextToolChange[]> {
  const apply = toolFor(operation);
  // The pluses keep SQLite from indexes over columns that nearly all tracks share.
  const page = `SELECT id, filePath, tags FROM tracks
    WHERE id > ? AND +isMissing = 0 AND +isDeleted = 0 AND tags IS NOT NULL ORDER BY id LIMIT ${PAGE}`;
  // Each page starts after the last id of the one before. 1500 tracks make pages of 1000 and 500,
  // then an empty one that ends the loop. Ids must be above 0 to be found.
  for (let lastId = 0; ; ) {
    const rows = db.query<TrackRow>(page, [lastId]);
    lastId = rows.at(-1)?.id ?? 0;
    if (rows.length === 0) return;
    // A page without changes still yields, as an empty list.
    yield rows.flatMap((row) => findInTrack(row, fields, apply));
  }
}

function findInTrack({ id, filePath, tags }: TrackRow, fields: TextToolField[], apply: (text: string) => string) {
  const parsed: TrackTags = JSON.parse(tags);
  const changes: TextToolChange[] = [];
  for (const field of fields) {
    for (const { value, arrayIndex } of extractFieldValues(parsed, field)) {
      const newValue = apply(value);
      if (newValue === value) continue;
      const trackArtist = Array.isArray(parsed.artist) ? parsed.artist.join(', ') : '';
      const track = { trackId: id, trackTitle: parsed.title ?? '', trackArtist, filePath };
      // For a single text the key arrayIndex is left out, as spreading undefined or false adds
      // nothing.
      changes.push({ ...track, field, ...(arrayIndex !== undefined && { arrayIndex }), currentValue: value, newValue });
    }
  }
  return changes;
}

/** The values of a field. The texts of a list come with their places. */
export function extractFieldValues(tags: TrackTags, field: TextToolField): { value: string; arrayIndex?: number }[] {
  const stored: unknown = tags[field];
  const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
  if (!isListField(field)) return isText(stored) ? [{ value: stored }] : [];
  if (!Array.isArray(stored)) return [];
  // Places are counted in the stored list, before blanks and other values drop out.
  return stored.flatMap((value, arrayIndex) => (isText(value) ? { value, arrayIndex } : []));
}
