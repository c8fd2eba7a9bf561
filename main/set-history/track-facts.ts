/**
 * What questions about many tracks ask of each, as the common table "facts". The rows of "tracks" are ten times as big,
 * so this reads an index that holds nothing else. It answers only these very expressions, and none that rows are grouped
 * by: put those into a common table of their own, and say that it is materialised.
 */
export const TRACK_FACTS = `facts AS (
  SELECT id AS trackId, ifnull(tags ->> '$.title', tags ->> '$.artist') AS name, tags -> '$.genre' AS genres,
    tags ->> '$.year' AS year, tags ->> '$.key' AS key
  FROM tracks INDEXED BY idx_tracks_facts
)`;
