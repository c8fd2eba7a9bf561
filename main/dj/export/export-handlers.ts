import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { inBackground } from '../../in-background';
import { jobs } from '../../jobs';
import { sendToMainWindow } from '../../shell/main-window';
import { handleWithAuth } from '../../shell/requests';
import type { DjAppDetector } from '../detection/dj-app-detector';
import type { DjExportService } from './export-service';

interface Services {
  service: DjExportService;
  detector: Pick<DjAppDetector, 'detectInstalledApps' | 'getRunningApps'>;
  readLibrary(program: 'serato' | 'virtualdj'): Promise<unknown>;
}

export function setupExportHandlers({ service, detector, readLibrary }: Services): void {
  handleWithAuth('dj:export:get-available-apps', () => detector.detectInstalledApps());
  handleWithAuth('dj:export:get-running-apps', () => detector.getRunningApps());
  handleWithAuth('dj:export:playlist-exists', async (_request, { targets, playlistName }) => {
    const entries = targets.map(
      async (target) => [target, await service.playlistExists(target, playlistName)] as const,
    );
    return { exists: Object.fromEntries(await Promise.all(entries)) };
  });
  handleWithAuth(
    'dj:export:playlist',
    async (_request, playlist) => {
      const answer = await jobs.run(() =>
        service.exportToMultipleTargets(playlist, (progress) => sendToMainWindow('dj:export:progress', progress)),
      );
      // A track that is deleted next is taken out only of the crates that the library knows.
      for (const program of ['serato', 'virtualdj'] as const)
        if (answer.results[program]?.success)
          inBackground(`reading what was exported to ${program}`, () => readLibrary(program));
      return answer;
    },
    {
      toFailedAnswer: (failure) => {
        const { error: summary, reason } = failureOf(new Refusal('not-exported', { reason: failure }));
        return { results: {}, allSucceeded: false, summary, reason };
      },
    },
  );
}
