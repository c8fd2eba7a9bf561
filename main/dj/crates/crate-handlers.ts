/*
 * Binds the window's crate and Serato backup requests to the code that answers them. Reads go to
 * the repository and so come from the library's database, while replacing and modifying go through
 * the crate service, which changes both the programs' files and the library. Changing a single
 * path in one crate goes straight to a Serato writer, and nothing here then alters the library's
 * rows.
 */
import type { SeratoBackup } from '../../../common/dj-crates';
import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import type { DjBackupInfo } from '../backup/backup-service';
import type { SeratoBackupService } from '../backup/serato-backup-service';
import type { DjHandOver } from '../hand-over/dj-hand-over';
import { SeratoCrateWriter } from '../serato/crate-writer';
import { type CrateRepository, extractVolumePath } from './crate-repository';
import { type DjAppCrateService, unchangedCrates } from './crate-service';

interface CrateServices {
  crates: CrateRepository;
  service: DjAppCrateService;
  backups: SeratoBackupService;
  handOver: Pick<DjHandOver, 'addCrates'>;
}

/** What the window knows of crates, what it changes in them, and Serato's backups. */
export function setupCrateHandlers({ crates, service, backups, handOver }: CrateServices): void {
  handleWithAuth('dj:crates:get-all', () => crates.getAllCrates());
  handleWithAuth('dj:crate:get-tracks', (_request, crateId) => crates.getTracks(crateId));
  handleWithAuth('dj:crates:get-for-track', (_request, trackId) => crates.getCratesForTrack(trackId));
  // The repository answers a Map, which becomes a plain object keyed by track id. A track 7 that
  // is in no crate still gets an entry, `{ "7": [] }`.
  handleWithAuth('dj:crates:get-for-tracks-bulk', (_request, trackIds) => ({
    trackCrates: Object.fromEntries(crates.getCratesForTracksBulk(trackIds)),
  }));
  handleWithAuth('dj:track:is-in-crate', (_request, trackId) => crates.isTrackInAnyCrate(trackId));
  handleWithAuth('dj:apps:with-crates', () => crates.getDetectedDjAppsWithCrates());
  // The repository puts the volume of the oldest crate first, and the service makes new crates
  // there. After sorting, the first entry need not be that one.
  handleWithAuth('dj:serato:volumes', () => crates.getSeratoVolumes().sort());

  handleWithAuth(
    'dj:crates:replace-track',
    (_request, change) => service.replaceTrackInAllCrates(change.deletedTrackId, change.replacementTrackId),
    { toFailedAnswer: unchangedCrates },
  );
  handleWithAuth(
    'dj:crates:modify',
    (_request, { deletedTrackId, modifications }) => {
      // This runs before the crates are changed, so a throw here keeps the service from starting.
      // Replacing in crate 4 with track 9 hands over (deleted, 9, 4), while adding, removing and
      // creating hand over nothing.
      for (const { action, crateId, replacementTrackId } of modifications)
        if (action === 'replace' && replacementTrackId !== undefined)
          handOver.addCrates(deletedTrackId, replacementTrackId, crateId);
      return service.modifyCrates(deletedTrackId, modifications);
    },
    { toFailedAnswer: unchangedCrates },
  );

  // The request gives only a crate id and track paths; the file to write is looked up in the
  // library.
  const changeCrateFile = async (
    crateId: number,
    change: (writer: SeratoCrateWriter, file: string) => ReturnType<SeratoCrateWriter['removeTrack']>,
  ) => {
    const [crate] = crates.getCrates([crateId]);
    // Covers both an unknown id, for which the list is empty, and a crate whose file is stored as
    // an empty string.
    if (!crate?.sourceFilePath) throw new Refusal('no-crate-file');
    // For "/Volumes/Stick/_Serato_/Subcrates/House.crate" the volume is "/Volumes/Stick".
    const writer = new SeratoCrateWriter(extractVolumePath(crate.sourceFilePath), backups);
    const result = await change(writer, crate.sourceFilePath);
    // The writer can report a failure in its result instead of rejecting, so it is turned into an
    // answer here.
    return result.success ? ({ success: true } as const) : unsuccessful(failureOf(result));
  };
  handleWithAuth(
    'dj:crate:update-track',
    (_request, { crateId, oldPath, newPath }) =>
      changeCrateFile(crateId, (writer, file) => writer.updateTrackPath(file, oldPath, newPath)),
    { toFailedAnswer: unsuccessful },
  );
  handleWithAuth(
    'dj:crate:remove-track',
    (_request, { crateId, trackPath }) =>
      changeCrateFile(crateId, (writer, file) => writer.removeTrack(file, trackPath)),
    { toFailedAnswer: unsuccessful },
  );

  handleWithAuth('dj:backup:list', async () => (await backups.listBackups()).map(toSeratoBackup));
  handleWithAuth('dj:backup:restore', (_request, id) => backups.restoreBackup(id), {
    toFailedAnswer: (failure) => ({ ...unsuccessful(failure), filesRestored: 0 }),
  });
  handleWithAuth('dj:backup:prune', async (_request, keep) => ({ deleted: await backups.pruneBackups(keep) }));
}

/**
 * A backup without a volume gets an empty string, and the date becomes ISO text.
 */
function toSeratoBackup({ volumePath = '', createdAt, ...backup }: DjBackupInfo): SeratoBackup {
  return { ...backup, volumePath, createdAt: createdAt.toISOString() };
}
