import type { ClusterFilters, DuplicateGroupStatus } from '../../../common/duplicates';
import { toSearchText } from '../../../common/search-text';
import type { SqlValue } from '../../database/data-source';

/** A condition on a cluster `c`, with the values of its places. */
export interface Condition {
  sql: string;
  params: SqlValue[];
}

export const ALL_CLUSTERS: Condition = { sql: 'true', params: [] };

/** Both of a pair's files are in the library, so that there is something to choose between. */
export const IS_OPEN = `track1Id NOT NULL AND track2Id NOT NULL
  AND track1Id NOT IN (SELECT id FROM tracks WHERE isDeleted = 1)
  AND track2Id NOT IN (SELECT id FROM tracks WHERE isDeleted = 1)`;

export function allOf(...conditions: Condition[]): Condition {
  return {
    sql: conditions.map(({ sql }) => sql).join(' AND '),
    params: conditions.flatMap(({ params }) => params),
  };
}

export const withTracks = (minimum: number): Condition => ({ sql: 'c.trackCount >= ?', params: [minimum] });

export function withOpenPair(statuses: DuplicateGroupStatus[]): Condition {
  return {
    sql: `c.id IN (SELECT clusterId FROM duplicate_groups
      WHERE status IN (SELECT value FROM json_each(?)) AND ${IS_OPEN})`,
    params: [JSON.stringify(statuses)],
  };
}

/** The clusters that a user means by a genre or by a piece of a name or a title. Nothing when all are meant. */
export function meantBy({ genre, search }: Pick<ClusterFilters, 'genre' | 'search'>): Condition | undefined {
  const conditions = [
    ...(genre ? [{ sql: OF_GENRE, params: [toSearchText(genre)] }] : []),
    ...(search ? [{ sql: WITH_TEXT, params: [toSearchText(search)] }] : []),
  ];
  return conditions.length > 0 ? allOf(...conditions) : undefined;
}

const OF_GENRE = `c.id IN (SELECT clusterId FROM duplicate_groups JOIN tracks t ON t.id IN (track1Id, track2Id)
  JOIN json_each(t.tags, '$.genre') WHERE instr(search_text(value), ?))`;
const WITH_TEXT = `c.id IN (SELECT clusterId FROM duplicate_groups JOIN json_each(json_array(
    track1Metadata ->> '$.artist', track1Metadata ->> '$.title',
    track2Metadata ->> '$.artist', track2Metadata ->> '$.title'
  )) WHERE instr(search_text(value), ?))`;
