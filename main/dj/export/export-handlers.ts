/*
 * Answers the window's requests about DJ programs and exports, with the detector and the export
 * service doing the work. An export runs as a job that reports its progress to the main window
 * while it goes on. Once it has ended, the libraries of the programs it wrote to are read again in
 * the background, so the window gets its answer without waiting for that.
 */
import type { DjMultiExportResult } from '../../../common/dj-export';
import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { inTurn } from '../../files/turns';
import { inBackground } from '../../in-background';
import { jobs } from '../../jobs';
import { sendToMainWindow } from '../../shell/main-window';
import { handleWithAuth } from '../../shell/requests';
import { UNREAD_CRATES } from '../crates/crate-service';
import type { DjAppDetector } from '../detection/dj-app-detector';
import type { DjExportService } from './export-service';

interface Services {
  service: DjExportService;
  detector: Pick<DjAppDetector, 'detectInstalledApps' | 'getRunningApps'>;
  readLibrary(program: 'serato' | 'virtualdj'): Promise<unknown>;
}

export function setupExportHandlers({ service, detector, readLibrary }: Services): void {
  const readLibraries = async (answer?: DjMultiExportResult) => {
    // Only targets that succeeded are read. With no answer, after an export that was rejected, the
    // list is empty and nothing is read.
    const written = (['serato', 'virtualdj'] as const).filter((program) => answer?.results[program]?.success);
    await Promise.all(written.map(readLibrary));
  };

  handleWithAuth('dj:export:get-available-apps', () => detector.detectInstalledApps());
  handleWithAuth('dj:export:get-running-apps', () => detector.getRunningApps());
  handleWithAuth('dj:export:playlist-exists', async (_request, { targets, playlistName }) => {
    // Each target gives a pair of its name and the answer, which become one object. If one lookup
    // rejects, the whole request does.
    const entries = targets.map(
      async (target) => [target, await service.playlistExists(target, playlistName)] as const,
    );
    return { exists: Object.fromEntries(await Promise.all(entries)) };
  });
  handleWithAuth(
    'dj:export:playlist',
    (_request, playlist) => {
      const exporting = jobs.run(() =>
        service.exportToMultipleTargets(playlist, (progress) => sendToMainWindow('dj:export:progress', progress)),
      );
      // A track that is deleted next is taken out only of the crates that the library knows.
      inBackground('reading what was exported', () =>
        inTurn(UNREAD_CRATES, async () => readLibraries(await exporting.catch(() => undefined))),
      );
      return exporting;
    },
    {
      // A rejected export, such as a second one at the same time, still gets an answer in the
      // usual shape, with empty results.
      toFailedAnswer: (failure) => {
        const { error: summary, reason } = failureOf(new Refusal('not-exported', { reason: failure }));
        return { results: {}, allSucceeded: false, summary, reason };
      },
    },
  );
}
