import type { DataSource } from '../../database/data-source';
import { createFtsIndex } from '../../database/full-text/fts-index';

/**
 * Everything that the library knows. What the user has set up besides it, such as record pools or venues, stays, and so
 * do the DJ programs: the user's notes find their sets again by when they began.
 */
const LIBRARY_TABLES = [
  'tracks',
  'folders',
  'volumes',
  'audio_fingerprints',
  'metadata_search_state',
  'metadata_change_log',
  'deleted_files',
  'pending_file_deletions',
  'playlist_track_associations',
  'forgotten_tracks_state',
  'duplicate_scans',
  'duplicate_groups',
  'duplicate_clusters',
  'duplicate_actions',
  'duplicate_hidden',
  'dj_track_data',
  'dj_cue_points',
  'dj_loops',
  'dj_crates',
  'dj_crate_tracks',
  'dj_sync_state',
  'dj_hand_overs',
  'dj_play_history',
  'dj_sessions',
  'dj_sets',
];

/** Empties the library, all of it or nothing. The next folder and the next track get the number 1 again. */
export function emptyLibrary(db: DataSource): void {
  // Checked row by row, the references between the tables would take seconds. They are checked at the end instead.
  db.handle.pragma('foreign_keys = OFF');
  try {
    db.transaction(() => {
      for (const table of LIBRARY_TABLES) db.run(`DELETE FROM ${table}`);
      createFtsIndex(db.handle);
      db.run('DELETE FROM sqlite_sequence WHERE name IN (SELECT value FROM json_each(?))', [
        JSON.stringify(LIBRARY_TABLES),
      ]);
      const [broken] = db.query<{ table: string }>('PRAGMA foreign_key_check');
      if (broken) throw new Error(`${broken.table} still refers to the library`);
    });
  } finally {
    db.handle.pragma('foreign_keys = ON');
  }
}
