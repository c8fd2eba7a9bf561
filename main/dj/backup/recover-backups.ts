import { DjayProBackupService } from './djay-pro-backup-service';
import { SeratoBackupService } from './serato-backup-service';
import { VirtualDJBackupService } from './virtualdj-backup-service';

/** Tidies up what was cut off when the application was killed the last time. */
export async function recoverBackups(): Promise<void> {
  const services = [new SeratoBackupService(), new VirtualDJBackupService(), new DjayProBackupService()];
  for (const backups of services) await backups.recover();
}
