/*
 * Lets the window submit and cancel analyses and ask for the engine's status, passing each request
 * on to the manager.
 */
import { handleWithAuth } from '../shell/requests';
import { failedResult } from './analysis-job';
import type { AudioEngineManager } from './audio-engine-manager';

export function setupAudioEngineHandlers(engine: AudioEngineManager): void {
  handleWithAuth('audio-engine:analyze', (_request, request) => engine.submitJob(request), {
    failure: 'Audio engine analysis failed:',
    // The request itself may be missing here, and the answer still needs a job id.
    toFailedAnswer: ({ error }, request) => failedResult(request?.jobId ?? 'unknown', error),
  });
  handleWithAuth('audio-engine:analyze-cancel', (_request, { jobId }) => ({ success: engine.cancelJob(jobId) }));
  handleWithAuth('audio-engine:status', () => engine.getStatus());
}
