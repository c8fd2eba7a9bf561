/*
 * Measures editing tags, once down to the audio files and once in the database alone. The first
 * row makes its own files and database, and compares the writing queue with plain calls of
 * `writeMetadata`. The second works on the bench's database, so it reverts both of its changes and
 * empties the change log afterwards.
 */
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { configureConnection } from '../../main/database/connection';
import { openDataSource } from '../../main/database/data-source';
import { registerFtsSanitizer } from '../../main/database/full-text/clean-fts';
import { openTestDatabase } from '../../main/database/testing';
import { DatabaseWorkerService } from '../../main/database/worker/database-worker-service';
import { openTestTagEditing } from '../../main/tags/testing';
import { applyTextEdits } from '../../main/tags/text-tools/apply-text-edits';
import { findChanges } from '../../main/tags/text-tools/find-changes';
import { writeMetadata } from '../../main/tags/writer/metadata-writer';
import { installTestShell } from '../../platform/testing';
import { makeSampleAudio } from '../../tests/sample-audio';
import type { Row } from './row';
import { time, timeHere } from './timing';

const FILES = 200;
/** Makes files of 5 MB, as songs have. */
const SONG = { seconds: 130, output: ['-b:a', '320k'] };
const EDITED_TRACKS = 10_000;

export const tagEditing: Row[] = [
  {
    work: `Write a changed title into ${FILES} files`,
    limit: { timesBare: 1.5 },
    async measure({ home }) {
      installTestShell();
      const folder = join(home, 'written');
      await mkdir(join(folder, 'library'), { recursive: true });
      await makeSampleAudio(join(folder, 'song.mp3'), SONG);
      // One song is encoded and then copied. At 130 s and 320 kbit/s it has about 5.2 MB, so 200
      // copies need about 1 GB on the disk.
      const paths = Array.from({ length: FILES }, (_, number) => join(folder, `${number}.mp3`));
      for (const path of paths) await copyFile(join(folder, 'song.mp3'), path);
      // Each round gets another title, and the queue later writes a third one, so there is a
      // change to write every time.
      const writeBare = async (title: string) => {
        for (const path of paths) await writeMetadata(path, { title });
      };
      // The first time, the copies made above are still on their way to the disk.
      await writeBare('First');
      const bare = await time(() => writeBare('Bare'));

      const db = openTestDatabase(join(folder, 'library'));
      configureConnection(db.handle);
      // The tracks below are added with this folder's id, 1.
      db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
      const { tracks, services } = openTestTagEditing(db);
      const edits = paths.map((path) => {
        const plan = () => ({ values: { title: 'Written' } });
        return { trackId: tracks.addTrack(path, 1)?.id ?? 0, plan };
      });
      // Planning the edits stays outside the clock; the figure covers `writeAll` alone.
      await services.editor.edit(edits, { source: 'text_tools' });
      services.queue.start();
      const figure = await timeHere(() => services.queue.writeAll());
      // The services work on this database, so they stop before it is closed.
      await services.stop();
      db.close();
      await rm(folder, { recursive: true });
      return { ...figure, bare };
    },
  },
  {
    work: `Change ${EDITED_TRACKS} titles with a text tool, merge two genres, and take both back`,
    async measure({ database }) {
      installTestShell();
      const db = openDataSource(database);
      registerFtsSanitizer(db.handle);
      const worker = new DatabaseWorkerService();
      await worker.initialize(database);
      const { services } = openTestTagEditing(db, { worker });
      const operation = { type: 'change-case', mode: 'uppercase' } as const;
      // All the changes are gathered from their batches before the list is cut to 10,000, and none
      // of this is timed.
      const edits = [...findChanges(db, { operation, fields: ['title'] })].flat().slice(0, EDITED_TRACKS);
      const { genres } = await services.genres.analyze();
      // Gives the batch of the newest log entry, so it must be called right after the change that
      // it is to name.
      const lastBatch = () => services.log.getRecent(1, 1).items[0]?.batchId ?? '';
      const figure = await timeHere(async () => {
        await applyTextEdits(services.editor, edits);
        // Kept before the merge, which puts a newer batch on top of the log.
        const titles = lastBatch();
        await services.genres.consolidateGenres(genres.slice(0, 2), 'Merged');
        // Taken back in reverse order: the merge first, then the titles beneath it.
        await services.undo.revertBatch(lastBatch());
        await services.undo.revertBatch(titles);
      });
      await worker.close();
      // No file of the sample library is there to be written.
      db.run('DELETE FROM metadata_change_log');
      db.destroy();
      return figure;
    },
  },
];
