/** Tracks that the online search for better tags has not come to. It needs a title and an artist. */
export const AWAITS_TAG_SEARCH = `trim(tags ->> '$.title') <> ''
  AND json_type(tags, '$.artist') = 'array'
  AND EXISTS (SELECT 1 FROM json_each(tags, '$.artist') WHERE trim(value) <> '')
  AND id NOT IN (SELECT trackId FROM metadata_search_state)`;
