import { fromStoredTime } from '../database/stored-time';

/** A record as SQL yields it: moments are still texts. */
export type Stored<Row> = {
  [Column in keyof Row]: Row[Column] extends Date
    ? string
    : Row[Column] extends Date | null
      ? string | null
      : Row[Column];
};

type MomentOf<Row> = { [Column in keyof Row]: Row[Column] extends Date | null ? Column : never }[keyof Row];

/** Reads the given columns as moments, in place: lists can have thousands of rows. */
export function withMoments<Row extends object>(rows: Stored<Row>[], ...columns: MomentOf<Row>[]): Row[] {
  for (const row of rows as Record<PropertyKey, unknown>[]) {
    for (const column of columns) {
      const text = row[column];
      if (typeof text === 'string') row[column] = fromStoredTime(text);
    }
  }
  return rows as Row[];
}

/** A page is asked for with one row more than it has, which tells whether there are others. */
export function toPage<Row>(rows: Row[], { limit, offset }: { limit: number; offset: number }) {
  return { rows: rows.slice(0, limit), hasMore: rows.length > limit, offset, limit };
}

/** Read from a row of "tracks". */
export const TITLE = "tags ->> 'title'";
/** All of them, joined. */
export const ARTIST = "(SELECT group_concat(artist.value, ', ') FROM json_each(tags, '$.artist') AS artist)";
/** Tracks without any name would be empty lines in a list. */
export const HAS_NAME = "(tags ->> 'title' IS NOT NULL OR tags ->> 'artist' IS NOT NULL)";
