import { execFile } from 'node:child_process';

interface FingerprintResult {
  fingerprint: string;
  /** Seconds. */
  duration: number;
}

const LONGEST_OUTPUT = 10 * 1024 * 1024;

/** Listens to an audio file through the program `fpcalc`. */
export async function generateFingerprint(
  program: string,
  filePath: string,
  timeoutMs = 30_000,
): Promise<FingerprintResult> {
  const { fingerprint, duration } = parse(await run(program, filePath, timeoutMs));
  if (!fingerprint || duration === undefined) throw new Error('Invalid fpcalc output: missing fingerprint or duration');
  if (typeof fingerprint !== 'string') throw new Error('Unexpected fingerprint format - expected string');
  return { fingerprint, duration: Number(duration) };
}

function run(program: string, filePath: string, timeoutMs: number): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = { maxBuffer: LONGEST_OUTPUT, windowsHide: true };
    const child = execFile(program, ['-json', filePath], options, (error, stdout, stderr) => {
      clearTimeout(limit);
      // The program calls it an error when a song is shorter than what it listens to, and yet prints its fingerprint.
      if (error && !stdout.trim()) reject(new Error(stderr.trim() || error.message));
      else resolve(stdout);
    });
    const limit = setTimeout(() => {
      // One that waits for a drive cannot even be ended.
      reject(new Error(`fpcalc timed out after ${timeoutMs}ms`));
      child.kill();
    }, timeoutMs);
  });
}

function parse(output: string): { fingerprint?: unknown; duration?: unknown } {
  try {
    return JSON.parse(output);
  } catch (error) {
    throw new Error(`Failed to parse fpcalc output: ${error instanceof Error ? error.message : error}`);
  }
}
