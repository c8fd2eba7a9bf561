import type { DjCrateUpdateResult } from '../../../common/dj';
import type { SeratoBackup } from '../../../common/dj-crates';
import { answer, answerChange, Refusal } from '../answering';
import type { DjBackupInfo } from '../backup/backup-service';
import type { SeratoBackupService } from '../backup/serato-backup-service';
import { SeratoCrateWriter } from '../serato/crate-writer';
import { type CrateRepository, extractVolumePath } from './crate-repository';
import type { DjAppCrateService } from './crate-service';

interface CrateServices {
  crates: CrateRepository;
  service: DjAppCrateService;
  backups: SeratoBackupService;
}

/** What the window knows of crates, what it changes in them, and Serato's backups. */
export function setupCrateHandlers({ crates, service, backups }: CrateServices): void {
  answer('dj:crates:get-all', () => crates.getAllCrates());
  answer('dj:crate:get-tracks', (_request, crateId) => crates.getTracks(crateId));
  answer('dj:crates:get-for-track', (_request, trackId) => crates.getCratesForTrack(trackId));
  answer('dj:crates:get-for-tracks-bulk', (_request, trackIds) => ({
    trackCrates: Object.fromEntries(crates.getCratesForTracksBulk(trackIds)),
  }));
  answer('dj:track:is-in-crate', (_request, trackId) => crates.isTrackInAnyCrate(trackId));
  answer('dj:apps:with-crates', () => crates.getDetectedDjAppsWithCrates());
  answer('dj:serato:volumes', () => crates.getSeratoVolumes().sort());

  answerChange(
    'dj:crates:replace-track',
    (_request, change) => service.replaceTrackInAllCrates(change.deletedTrackId, change.replacementTrackId),
    unchanged,
  );
  answerChange(
    'dj:crates:modify',
    (_request, change) => service.modifyCrates(change.deletedTrackId, change.modifications),
    unchanged,
  );

  const changeCrateFile = async (
    crateId: number,
    change: (writer: SeratoCrateWriter, file: string) => ReturnType<SeratoCrateWriter['removeTrack']>,
  ) => {
    const [crate] = crates.getCrates([crateId]);
    if (!crate?.sourceFilePath) throw new Refusal('Crate not found or no source file');
    const writer = new SeratoCrateWriter(extractVolumePath(crate.sourceFilePath), backups);
    const { success, error = 'Unknown error' } = await change(writer, crate.sourceFilePath);
    return success ? ({ success } as const) : refused(error);
  };
  answerChange(
    'dj:crate:update-track',
    (_request, { crateId, oldPath, newPath }) =>
      changeCrateFile(crateId, (writer, file) => writer.updateTrackPath(file, oldPath, newPath)),
    refused,
  );
  answerChange(
    'dj:crate:remove-track',
    (_request, { crateId, trackPath }) =>
      changeCrateFile(crateId, (writer, file) => writer.removeTrack(file, trackPath)),
    refused,
  );

  answer('dj:backup:list', async () => (await backups.listBackups()).map(toSeratoBackup));
  answerChange(
    'dj:backup:restore',
    (_request, id) => backups.restoreBackup(id),
    (error) => ({ success: false, filesRestored: 0, error }),
  );
  answer('dj:backup:prune', async (_request, keep) => ({ deleted: await backups.pruneBackups(keep) }));
}

const refused = (error: string) => ({ success: false, error }) as const;

/** None was changed: the day's backup failed, for example. */
const unchanged = (error: string): DjCrateUpdateResult => ({
  success: false,
  cratesModified: 0,
  errors: [{ crateId: 0, crateName: 'N/A', error }],
});

function toSeratoBackup({ volumePath = '', createdAt, ...backup }: DjBackupInfo): SeratoBackup {
  return { ...backup, volumePath, createdAt: createdAt.toISOString() };
}
