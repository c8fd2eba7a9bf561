import type { PlaylistTrackAssociation } from '../../common/playlists';
import { AppDataSource } from '../database/data-source';
import { logger } from '../logger';
import { giveWay, inGroups } from '../long-work';

const ASKED_AT_ONCE = 900;
const WRITTEN_AT_ONCE = 2000;

type Pair = Omit<PlaylistTrackAssociation, 'isSelected'>;

/** Which files the user took or refused for the songs of playlists. */
export class PlaylistTrackAssociationRepository {
  /** Long lists are written in pieces. A later choice must not be overtaken by an earlier one. */
  #written = Promise.resolve();

  /** The files chosen for these songs, without those that have left the library. */
  async getBulk(playlistTrackIds: readonly string[]): Promise<PlaylistTrackAssociation[]> {
    await this.settle();
    const choices: PlaylistTrackAssociation[] = [];
    for (const ids of inGroups(playlistTrackIds, ASKED_AT_ONCE)) {
      // The plus keeps SQLite from asking for every track of the library instead of the few choices.
      const rows = AppDataSource.query<Pair & { isSelected: number }>(
        `SELECT playlistTrackId, localTrackId, isSelected FROM playlist_track_associations
         JOIN tracks t ON t.id = localTrackId AND +t.isDeleted = 0
         WHERE playlistTrackId IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(ids)],
      );
      for (const row of rows) choices.push({ ...row, isSelected: row.isSelected === 1 });
      await giveWay();
    }
    return choices;
  }

  upsert(choices: readonly PlaylistTrackAssociation[]): Promise<void> {
    const write = async () => {
      for (const group of inGroups(choices, WRITTEN_AT_ONCE)) {
        AppDataSource.transaction(() => group.forEach(writeChoice));
        await giveWay();
      }
    };
    this.#written = this.#written.then(write, write);
    return this.#written;
  }

  /** Until all that was chosen so far is written, or has failed to be. */
  async settle(): Promise<void> {
    await this.#written.catch(() => {});
  }

  /** A copy takes the place of a file that has gone, for every song for which the user took that, whatever they refused. */
  async replaceFile(goneId: number, copyId: number): Promise<void> {
    await this.settle();
    AppDataSource.run(
      `UPDATE OR REPLACE playlist_track_associations SET localTrackId = ?, updatedAt = CURRENT_TIMESTAMP
       WHERE localTrackId = ? AND isSelected = 1`,
      [copyId, goneId],
    );
  }

  delete({ playlistTrackId, localTrackId }: Pair): void {
    AppDataSource.run('DELETE FROM playlist_track_associations WHERE playlistTrackId = ? AND localTrackId = ?', [
      playlistTrackId,
      localTrackId,
    ]);
    logger.debug(`[PlaylistAssoc] Deleted association: ${playlistTrackId} -> ${localTrackId}`);
  }
}

function writeChoice({ playlistTrackId, localTrackId, isSelected }: PlaylistTrackAssociation): void {
  AppDataSource.run(
    `INSERT INTO playlist_track_associations (playlistTrackId, localTrackId, isSelected) VALUES (?, ?, ?)
     ON CONFLICT (playlistTrackId, localTrackId) DO UPDATE
     SET isSelected = excluded.isSelected, updatedAt = CURRENT_TIMESTAMP`,
    [playlistTrackId, localTrackId, isSelected],
  );
}
