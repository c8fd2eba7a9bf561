/*
 * Looks up the row of a DJ program in dj_apps by its slug and answers its id, inserting the row
 * with the program's name and limits when there is none.
 */
import { DJ_PROGRAM_NAMES, type DjProgramSlug } from '../../common/dj';
import type { DataSource } from '../database/data-source';
import type { DjAppConfig } from '../database/tables/dj-programs';

const CONFIGS: Record<DjProgramSlug, DjAppConfig> = {
  serato: { maxCuePoints: 8, maxLoops: 8, supportsTrackColor: true, supportsBpmLock: true },
  virtualdj: { maxCuePoints: 32, maxLoops: -1, supportsTrackColor: true, supportsBpmLock: false },
  djay: { maxCuePoints: 8, maxLoops: 4, supportsTrackColor: true, supportsBpmLock: false },
};

/** The id of a program's row, which is made when something is first kept for the program. */
export function programId(db: DataSource, slug: DjProgramSlug): number {
  const [program] = db.query<{ id: number }>('SELECT id FROM dj_apps WHERE slug = ?', [slug]);
  // A row that exists is left alone, so a later change to CONFIGS reaches new rows only.
  if (program) return program.id;
  const insert = 'INSERT INTO dj_apps (slug, name, config) VALUES (?, ?, ?)';
  return Number(db.run(insert, [slug, DJ_PROGRAM_NAMES[slug], JSON.stringify(CONFIGS[slug])]).lastInsertRowid);
}
