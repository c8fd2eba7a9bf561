import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { unlessSilent } from '../../files/drive-calls';
import { findFpcalc } from './find-fpcalc';

export interface FingerprintResult {
  fingerprint: string;
  /** Seconds. */
  duration: number;
}

interface Run {
  timeoutMs?: number;
  /** Ends the program. */
  signal?: AbortSignal;
}

const LONGEST_OUTPUT = 10 * 1024 * 1024;

/** Listens to audio files through the program `fpcalc`. */
export class FpcalcService {
  readonly #path: string | null;

  constructor(path = findFpcalc()) {
    this.#path = path;
  }

  isAvailable(): boolean {
    return this.#path !== null && existsSync(this.#path);
  }

  /** Rejects with `SilentDriveError` when the file's drive stops answering, and with the signal's reason. */
  async generateFingerprint(filePath: string, { timeoutMs = 30_000, signal }: Run = {}): Promise<FingerprintResult> {
    if (!this.#path) throw new Error('fpcalc binary not available');
    const program = this.#path;
    const output = await unlessSilent([filePath], () => run(program, ['-json', filePath], { timeoutMs, signal }));
    return readOutput(output);
  }
}

function run(program: string, args: string[], { timeoutMs, signal }: Run): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = { timeout: timeoutMs, signal, maxBuffer: LONGEST_OUTPUT };
    execFile(program, args, options, (error, stdout, stderr) => {
      if (signal?.aborted) reject(signal.reason);
      else if (error?.killed && !error.code) reject(new Error(`fpcalc timed out after ${timeoutMs}ms`));
      // The program calls it an error when a song is shorter than what it listens to, and yet prints its fingerprint.
      else if (error && !stdout.trim()) reject(new Error(stderr.trim() || error.message));
      else resolve(stdout);
    });
  });
}

function readOutput(output: string): FingerprintResult {
  const { fingerprint, duration } = parse(output);
  if (!fingerprint || duration === undefined) throw new Error('Invalid fpcalc output: missing fingerprint or duration');
  if (typeof fingerprint !== 'string') throw new Error('Unexpected fingerprint format - expected string');
  return { fingerprint, duration: Number(duration) };
}

function parse(output: string): { fingerprint?: unknown; duration?: unknown } {
  try {
    return JSON.parse(output);
  } catch (error) {
    throw new Error(`Failed to parse fpcalc output: ${error instanceof Error ? error.message : error}`);
  }
}
