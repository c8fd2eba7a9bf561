/*
 * Finds a folder's music by running the search tool of macOS and hands the paths on in batches.
 * The index is checked first; then a `SpotlightRun` yields lines, which are filtered and passed on
 * before more are read, and its end tells whether the run went well. Trouble with the tool comes
 * back as a result that is not `ok`, while an abort during a query is thrown once the tool has
 * ended.
 */
import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { logger } from '../../logger';
import { isLibraryFile, VALID_EXTENSIONS } from '../tracks/file-types';
import { isExcludedPath } from './skipped-directories';

export interface SpotlightDiscoveryResult {
  /** Whether the index gave the folder's files. */
  ok: boolean;
  /**
   * Counts the paths handed on in the run, even if it failed later: the receiver already has them.
   */
  fileCount: number;
  reason?: string;
  /** The output broke off; another try may do better. */
  retryable?: boolean;
}

export interface SpotlightTools {
  platform: NodeJS.Platform;
  searchTool: string;
  statusTool: string;
  statusLimitMs: number;
  /**
   * Measured from the last output, not over the whole run, so a long search may go on while it
   * keeps yielding.
   */
  silenceLimitMs: number;
}

const MAC_TOOLS: SpotlightTools = {
  platform: process.platform,
  searchTool: '/usr/bin/mdfind',
  statusTool: '/usr/bin/mdutil',
  statusLimitMs: 10_000,
  silenceLimitMs: 120_000,
};

type TakePaths = (paths: string[]) => Promise<void>;

/** Asks the index that macOS keeps of every drive for a folder's music, without touching the directories. */
export class FileDiscoveryService {
  readonly #tools: SpotlightTools;

  constructor(tools = MAC_TOOLS) {
    this.#tools = tools;
  }

  async discoverWithSpotlight(
    folderPath: string,
    takePaths: TakePaths,
    signal?: AbortSignal,
  ): Promise<SpotlightDiscoveryResult> {
    if (!(await this.#isSpotlightAvailable(folderPath)))
      return { ok: false, fileCount: 0, reason: 'Spotlight index unavailable' };
    const result = await this.#runSpotlightQuery(folderPath, takePaths, signal);
    // A second run starts only if the first handed on nothing, or the receiver would get the same
    // paths twice. Its result is final.
    if (result.ok || !result.retryable || result.fileCount > 0) return result;
    logger.warn(`Spotlight discovery retrying after stream error: ${result.reason}`);
    return this.#runSpotlightQuery(folderPath, takePaths, signal);
  }

  async #isSpotlightAvailable(folderPath: string): Promise<boolean> {
    const { platform, statusTool, statusLimitMs } = this.#tools;
    if (platform !== 'darwin') return false;
    try {
      const options = { timeout: statusLimitMs };
      // The status belongs to a whole volume, so its root is asked about. A tool that exceeds the
      // limit rejects, which counts as no index.
      const { stdout } = await promisify(execFile)(statusTool, ['-s', getVolumeRoot(folderPath)], options);
      return /indexing enabled/i.test(stdout);
    } catch (error) {
      logger.warn('mdutil status check failed:', error);
      return false;
    }
  }

  async #runSpotlightQuery(
    folderPath: string,
    takePaths: TakePaths,
    signal?: AbortSignal,
  ): Promise<SpotlightDiscoveryResult> {
    const root = resolve(folderPath);
    const tool = spawn(this.#tools.searchTool, ['-onlyin', root, buildExtensionQuery(VALID_EXTENSIONS)], {
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    const run = new SpotlightRun(tool, this.#tools.silenceLimitMs);
    let fileCount = 0;
    for await (const lines of run.lines()) {
      // An abort is noticed when the next lines arrive. Leaving the loop closes the output, and
      // `end` then kills the tool.
      if (signal?.aborted) break;
      const paths = lines.map((line) => line.trim()).filter((path) => isMusicBelow(root, path));
      fileCount += paths.length;
      if (paths.length > 0) await takePaths(paths);
    }
    // Comes before the abort is thrown, so that no tool is left running behind it.
    const failure = await run.end();
    signal?.throwIfAborted();
    if (failure) return { ok: false, fileCount, ...failure };
    // An index that knows no music here may simply be incomplete, so nothing found counts as a
    // failure, though not one worth a retry.
    if (fileCount === 0)
      return { ok: false, fileCount, reason: 'mdfind returned 0 results — falling back to directory walk' };
    return { ok: true, fileCount };
  }
}

/** One run of the search tool, which is ended when it falls silent. */
class SpotlightRun {
  readonly #tool: ChildProcess;
  readonly #silenceLimitMs: number;
  /**
   * Never rejects: a failed start gives null, as does a killed tool. `close` comes after the
   * output streams have closed, so the error text is complete by then.
   */
  readonly #exit: Promise<number | null>;
  #errorOutput = '';
  /**
   * The first reason stays. A stream error that follows a kill for silence does not replace it.
   */
  #reason: string | undefined;
  #retryable = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(tool: ChildProcess, silenceLimitMs: number) {
    this.#tool = tool;
    this.#silenceLimitMs = silenceLimitMs;
    this.#exit = new Promise((settle) => {
      tool.once('close', settle);
      tool.once('error', (error) => {
        this.#reason ??= `mdfind spawn failed: ${error.message}`;
        settle(null);
      });
    });
    tool.stderr?.setEncoding('utf8').on('data', (text: string) => {
      this.#errorOutput += text;
    });
    // Runs from the start, so a tool that never says anything is ended too.
    this.#watch();
  }

  /** The lines as they come. The tool waits while they are worked on. */
  async *lines(): AsyncGenerator<string[]> {
    let unfinished = '';
    try {
      for await (const chunk of this.#tool.stdout?.setEncoding('utf8') ?? []) {
        // Stopped while the receiver works, since a slow receiver is not a silent tool. It starts
        // again when the next lines are asked for.
        clearTimeout(this.#timer);
        const lines = (unfinished + chunk).split('\n');
        // A chunk can end in the middle of a path: `/m/a.mp3` + newline + `/m/b` yields the first
        // and keeps `/m/b` for the next chunk to complete.
        unfinished = lines.pop() ?? '';
        yield lines;
        this.#watch();
      }
      // The last line may lack its newline. If nothing is left, the empty text is dropped by
      // `isMusicBelow`.
      yield [unfinished];
    } catch (error) {
      this.#reason ??= `mdfind stream error: ${(error as Error).message}`;
      this.#retryable = true;
    }
  }

  /** What went wrong, if anything did. */
  async end(): Promise<{ reason: string; retryable?: boolean } | undefined> {
    // Does nothing to a tool that has ended.
    if (this.#tool.stdout?.readableEnded === false) this.#tool.kill('SIGKILL');
    const code = await this.#exit;
    // Not before the exit, because the timer also ends a tool that has finished its output but
    // hangs.
    clearTimeout(this.#timer);
    const errors = this.#errorOutput.trim();
    if (this.#reason) {
      const details = `(exit=${code}, stderr=${errors.slice(0, 200) || 'none'})`;
      return { reason: `${this.#reason} ${details}`, retryable: this.#retryable };
    }
    return code === 0 ? undefined : { reason: `mdfind exited with code ${code}: ${errors}` };
  }

  #watch(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#reason ??= `mdfind produced no output for ${this.#silenceLimitMs}ms`;
      this.#tool.kill('SIGKILL');
    }, this.#silenceLimitMs);
  }
}

/** Drives other than the system's own are below "/Volumes". */
function getVolumeRoot(folderPath: string): string {
  // `/Volumes/USB/Sets` gives `/Volumes/USB`; a path such as `/Users/Shared` gives `/`.
  return /^\/Volumes\/[^/]+/.exec(folderPath)?.[0] ?? '/';
}

function buildExtensionQuery(extensions: string[]): string {
  // For `mp3` and `flac` this gives `kMDItemFSName == "*.mp3"c || kMDItemFSName == "*.flac"c`. The
  // `c` ignores capitals.
  return extensions.map((extension) => `kMDItemFSName == "*.${extension}"c`).join(' || ');
}

function isMusicBelow(root: string, path: string): boolean {
  // With the separator, `/m/a` does not take in `/m/abc`. The root `/` already ends in one, and a
  // second would match nothing.
  const folder = root.endsWith(sep) ? root : root + sep;
  return path.startsWith(folder) && isLibraryFile(path) && !isExcludedPath(root, path);
}
