/** Tags of one file as they were just written into it. A cleared one is an empty text; a cleared rating is 0. */
export interface WrittenTags {
  title?: string;
  artist?: string | readonly string[];
  album?: string;
  year?: number | string;
  genre?: string | readonly string[];
  bpm?: number | string;
  key?: string;
  /** Stars. */
  rating?: number;
  comment?: string;
  label?: string;
  grouping?: string;
  composer?: string | readonly string[];
  remixer?: string | readonly string[];
}

export interface WrittenFile {
  filePath: string;
  changes: WrittenTags;
}

/** What shall change in a DJ program's library for one track. What is left out stays as it is. */
export interface DjMetadataUpdate {
  title?: string;
  artist?: string;
  album?: string;
  genre?: string;
  composer?: string;
  remixer?: string;
  year?: number | string;
  bpm?: number | string;
  key?: string;
  label?: string;
  grouping?: string;
  comment?: string;
  /** 1 to 5. 0 clears the rating. */
  stars?: number;
}

export interface TrackUpdate {
  filePath: string;
  metadata: DjMetadataUpdate;
}

/** Why a program's libraries did not take an edit now, by the path of the file. Those that they do not know are not here. */
export type UntakenEdits = Map<string, Error>;

/** In the order in which logs and backups name them. */
const FIELDS = [
  'title',
  'artist',
  'album',
  'genre',
  'composer',
  'remixer',
  'year',
  'bpm',
  'key',
  'label',
  'grouping',
  'comment',
] as const;

export function toMetadataUpdate(changes: WrittenTags): DjMetadataUpdate {
  const update: Record<string, string | number> = {};
  for (const field of FIELDS) {
    const value = changes[field];
    if (value !== undefined) update[field] = typeof value === 'object' ? value.join(', ') : value;
  }
  return { ...update, ...(changes.rating !== undefined && { stars: changes.rating }) };
}

export function fieldsOf(updates: readonly TrackUpdate[]): string[] {
  return [...new Set(updates.flatMap(({ metadata }) => Object.keys(metadata)))];
}

/** One update for each file, with the later fields over the earlier ones. */
export function mergeByFile(updates: readonly TrackUpdate[]): TrackUpdate[] {
  const merged = new Map<string, DjMetadataUpdate>();
  for (const { filePath, metadata } of updates) merged.set(filePath, { ...merged.get(filePath), ...metadata });
  return Array.from(merged, ([filePath, metadata]) => ({ filePath, metadata }));
}
