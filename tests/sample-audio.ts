import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);

interface SampleAudio {
  seconds?: number;
  tags?: Record<string, string | number>;
  /** More arguments for the output, such as a codec. */
  output?: string[];
}

/** Makes a short tone for a test, in the format that the name's ending asks for. */
export async function makeSampleAudio(path: string, { seconds = 1, tags = {}, output = [] }: SampleAudio = {}) {
  const metadata = Object.entries(tags).flatMap(([name, value]) => ['-metadata', `${name}=${value}`]);
  const source = ['-f', 'lavfi', '-i', `sine=frequency=440:sample_rate=44100:duration=${seconds}`];
  await run('ffmpeg', ['-v', 'error', '-y', ...source, ...metadata, ...output, path]);
}
