/*
 * Compares two medians of five jobs on one made song: first with no analysis types, then with the
 * triband waveform. Both send the same request to the application, so the difference between them
 * is the work of the analysis itself.
 */
import { join } from 'node:path';
import type { AnalysisType } from '../../common/audio';
import { makeSampleAudio } from '../../tests/sample-audio';
import { ProbedApplication } from './probed-application';
import type { Figure, Row } from './row';
import { medianTime } from './timing';

const SONG_SECONDS = 240;
const RUNS = 5;

/** The bare way only decodes the song. */
export const analysis: Row[] = [
  { work: 'Analyse a song of four minutes', limit: { timesBare: 2 }, measure: analyzeSong },
];

async function analyzeSong(): Promise<Figure> {
  const probed = await ProbedApplication.start();
  const { application } = probed;
  const filePath = join(application.home, 'song.mp3');
  await Promise.all([
    makeSampleAudio(filePath, { seconds: SONG_SECONDS, output: ['-ac', '2', '-b:a', '320k'] }),
    application.signUp(),
  ]);
  const timeJobs = (analysisTypes: AnalysisType[]) =>
    medianTime(RUNS, async () => {
      const job = { jobId: crypto.randomUUID(), filePath, analysisTypes, options: {} };
      const answer = await application.ask('audio-engine:analyze', job);
      // Without this, a job that fails early would count as a fast one.
      if (!answer.success) throw new Error(answer.error);
    });
  try {
    // Runs outside the watch, so the watched figure covers the waveform jobs alone.
    const bare = await timeJobs([]);
    return { ...(await probed.watch(() => timeJobs(['triband-waveform']))), bare };
  } finally {
    await application.stop();
  }
}
