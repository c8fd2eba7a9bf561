/*
 * Gives sync tests a database, a temporary folder and shortcuts between them. A test adds drives
 * with tracks, writes library files into the folder, runs a job over their locations and reads the
 * crates back. The database and the folder last as long as the instance, so one test can run
 * several jobs in a row; end() must be called to clear both away.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, sep } from 'node:path';
import type { DjProgramSlug } from '../../../common/dj';
import { openTestDatabase } from '../../database/testing';
import { SyncLibrary } from './import/sync-library';
import { openSync } from './open-sync';
import type { ProgramLocation, ProgramSync } from './program-sync';

/** A library with tracks on a few drives, and folders for those of the DJ programs. */
export class TestSync {
  readonly db = openTestDatabase();
  readonly folder = mkdtempSync(join(tmpdir(), 'harbenlow-programs-'));
  /** Programs that run now. */
  readonly running = new Set<string>();

  /** A drive with one track for each name. Yields their ids. */
  addDrive(name: string, ...tracks: string[]): number[] {
    // Only rows are made, no files: addDrive('USB', 'a.mp3') records the track as USB/a.mp3 below
    // the temporary folder.
    const path = join(this.folder, name);
    this.db.run(
      "INSERT INTO volumes (mountPath, volumeName, volumeType, isOnline, lastSeenAt) VALUES (?, ?, 'removable', 1, 'now')",
      [path, name],
    );
    // Looks the volume up by its name, so give each drive of a test a name of its own.
    this.db.run('INSERT INTO folders (path, volumeId) SELECT mountPath, id FROM volumes WHERE volumeName = ?', [name]);
    return tracks.map((track) => {
      const insert = 'INSERT INTO tracks (filePath, isVideo, folderId) SELECT ?, 0, id FROM folders WHERE path = ?';
      return Number(this.db.run(insert, [join(path, track), path]).lastInsertRowid);
    });
  }

  write(path: string, content: string | Buffer): string {
    const file = join(this.folder, path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
    return file;
  }

  /** One pass over some libraries, with one job for each. */
  async run<Job extends 'fullSync' | 'incrementalSync' | 'syncHistory'>(job: Job, ...locations: ProgramLocation[]) {
    // Made anew for each run but shared by its locations. The two functions look into the set when
    // they are called, so a test can change what runs between jobs.
    const library = new SyncLibrary(this.db, locations, {
      isSeratoRunning: async () => this.running.has('serato'),
      isVirtualDJRunning: async () => this.running.has('virtualdj'),
    });
    const results: Awaited<ReturnType<Required<ProgramSync>[Job]>>[] = [];
    for (const location of locations) {
      // The cast hides that a job can be absent, as syncHistory is for some programs. Asking for
      // an absent one throws.
      const sync = openSync(location, library) as Required<ProgramSync>;
      results.push((await sync[job]()) as (typeof results)[number]);
    }
    return results;
  }

  /** The crates by path, each with the names of its tracks. */
  crates(program: DjProgramSlug): Record<string, string> {
    // Without the temporary folder and with "/" on any system, two tracks read as 'USB/a.mp3
    // USB/b.mp3'. A crate without tracks gives null here and an empty text below.
    const rows = this.db.query<{ path: string; names: string | null }>(
      `SELECT path, (
        SELECT group_concat(replace(replace(filePath, ?, ''), '\\', '/'), ' ' ORDER BY sortOrder)
        FROM dj_crate_tracks JOIN tracks ON tracks.id = trackId WHERE crateId = dj_crates.id
      ) AS names FROM dj_crates WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = ?) ORDER BY path`,
      [this.folder + sep, program],
    );
    return Object.fromEntries(rows.map(({ path, names }) => [path, names ?? '']));
  }

  changes(): number {
    // Counts from the opening of the connection, so only the difference between two calls tells
    // what a step wrote.
    return Number(this.db.handle.prepare('SELECT total_changes()').pluck().get());
  }

  end(): void {
    this.db.close();
    rmSync(this.folder, { recursive: true, force: true });
  }
}
