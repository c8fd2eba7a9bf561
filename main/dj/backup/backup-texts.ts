/*
 * Words the log lines for making, deleting, pruning and restoring backups, with one set of texts
 * for each kind of backup. A backup service passes its set to the class it extends, so the shared
 * code can log without knowing the program. Two sets are written out for Serato; the others come
 * from a function that puts a program's name into fixed sentences.
 */
import type { BackupCopy } from './backup-copy';

/** How the log tells of one program's backups. */
export interface BackupTexts {
  created(id: string, copy: BackupCopy): string;
  failed: string;
  invalid: string;
  deleted(id: string): string;
  notDeleted(id: string): string;
  pruned(count: number, keep: number): string;
  restored(id: string, count: number): string;
  notRestored(id: string): string;
}

const serato: BackupTexts = {
  created: (id, { list }) => `Backup created: ${id} (${list.length} files)`,
  failed: 'Backup failed:',
  invalid: 'Invalid backup:',
  deleted: (id) => `Pruned old backup: ${id}`,
  notDeleted: (id) => `Failed to prune backup ${id}:`,
  pruned: (count, keep) => `Pruned ${count} old backups, keeping ${keep}`,
  restored: (id, count) => `Backup ${id} restored: ${count} files`,
  notRestored: (id) => `Restore of backup ${id} failed:`,
};

/**
 * The spread has to come first, since later keys win. Invalid backups and restores keep the Serato
 * wording, without a mention of SQLite.
 */
const seratoDatabase: BackupTexts = {
  ...serato,
  created: (id, { totalSize }) => `SQLite backup created: ${id} (${totalSize} bytes)`,
  failed: 'SQLite backup failed:',
  deleted: (id) => `Pruned old SQLite backup: ${id}`,
  notDeleted: (id) => `Failed to prune SQLite backup ${id}:`,
  pruned: (count, keep) => `Pruned ${count} old SQLite backups, keeping ${keep}`,
};

const textsOf = (program: string): BackupTexts => ({
  created: (id, { list, totalSize }) => `${program} backup created: ${id} (${list.length} files, ${totalSize} bytes)`,
  failed: `${program} backup failed:`,
  invalid: `Skipping invalid ${program} backup:`,
  deleted: (id) => `${program} backup deleted: ${id}`,
  notDeleted: (id) => `Failed to delete ${program} backup ${id}:`,
  // Takes no second argument, so these programs' logs do not tell how many backups are kept.
  pruned: (count) => `Pruned ${count} old ${program} backups`,
  restored: (id, count) => `${program} backup ${id} restored (${count} files)`,
  notRestored: (id) => `${program} restore failed for ${id}:`,
});

export const backupTexts = {
  serato,
  seratoDatabase,
  virtualdj: { ...textsOf('VirtualDJ'), invalid: 'Skipping invalid backup:' },
  djay: textsOf('djay Pro'),
};
