import { createHash, createPublicKey, type KeyObject, verify } from 'node:crypto';
import { open } from 'node:fs/promises';
import { Refusal } from '../../../common/refusal';
import type { UpdateDownloadProgress, UpdateReleaseInfo } from '../../../common/updates';
import { FeedTrouble } from './update-client';

/** What the maker has signed of a release. */
export interface Release extends UpdateReleaseInfo {
  system: string;
  /** The package's name, beside the feed's own file. */
  file: string;
  size: number;
  sha256: string;
}

/** A server that says nothing for so long is given up. */
const SILENCE_LIMIT_MS = 60_000;
const PROGRESS_INTERVAL_MS = 250;

/** The kind of computer that a package runs on. */
export const SYSTEM = `${process.platform}-${process.arch}`;

/**
 * The maker's releases: one file for each kind of computer, "latest-linux-x64.json", that holds the text of a `Release`
 * and its signature. The signature covers the package too, through its hash.
 */
export class ReleaseFeed {
  readonly #publicKey: KeyObject;

  /** The key is an Ed25519 one, as base64 of its standard form (SPKI). */
  readonly #url: string;

  constructor(url: string, publicKey: string) {
    this.#url = url;
    this.#publicKey = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
    const { protocol, hostname } = new URL(url);
    if (protocol !== 'https:' && hostname !== '127.0.0.1') throw new Refusal('update-insecure');
  }

  async latestRelease(): Promise<Release> {
    const response = await this.#ask(`latest-${SYSTEM}.json`);
    const { release, signature } = (await response.json()) as { release: string; signature: string };
    if (!verify(null, Buffer.from(release), this.#publicKey, Buffer.from(signature, 'base64'))) {
      throw new Refusal('update-unsigned');
    }
    const details = JSON.parse(release) as Release;
    if (details.system !== SYSTEM) throw new Refusal('update-elsewhere', { system: details.system });
    return details;
  }

  /** Brings the package into a file. Fails unless it is, to the last byte, the one that was signed. */
  async download(
    release: Release,
    target: string,
    onProgress: (progress: UpdateDownloadProgress) => void,
  ): Promise<void> {
    const silence = new AbortController();
    const timer = setTimeout(() => silence.abort(new Refusal('update-silent')), SILENCE_LIMIT_MS);
    try {
      const response = await fetch(this.#address(release.file), { signal: silence.signal });
      if (!response.ok || !response.body) throw new Refusal('update-download', { status: response.status });
      const hash = createHash('sha256');
      const report = progressReporter(release.size, onProgress);
      const file = await open(target, 'w');
      try {
        for await (const chunk of response.body as unknown as AsyncIterable<Uint8Array>) {
          timer.refresh();
          hash.update(chunk);
          report(chunk.length);
          await file.appendFile(chunk);
        }
      } finally {
        await file.close();
      }
      if (hash.digest('hex') !== release.sha256) throw new Refusal('update-damaged');
    } catch (error) {
      // Node reports a broken connection as a TypeError, in words that mean nothing to a user.
      throw error instanceof TypeError ? new Refusal('update-interrupted', {}, { cause: error }) : error;
    } finally {
      clearTimeout(timer);
    }
  }

  async #ask(file: string): Promise<Response> {
    const response = await fetch(this.#address(file), { signal: AbortSignal.timeout(SILENCE_LIMIT_MS) }).catch(
      (error) => {
        // The server was found, but it refuses connections.
        const isTrouble = ['ECONNREFUSED', 'ECONNRESET'].includes(error.cause?.code);
        const Failure = isTrouble ? FeedTrouble : Refusal;
        throw new Failure('update-unreachable', {}, { cause: error });
      },
    );
    const { status } = response;
    if (status >= 500) throw new FeedTrouble('update-feed', { status });
    if (!response.ok) throw new Refusal('update-feed', { status });
    return response;
  }

  #address(file: string): string {
    return `${this.#url.replace(/\/$/, '')}/${file}`;
  }
}

/** Counts what has come, tells of it a few times a second, and refuses more than was announced. */
function progressReporter(total: number, onProgress: (progress: UpdateDownloadProgress) => void) {
  const start = Date.now();
  let transferred = 0;
  let lastReport = start;
  return (bytes: number) => {
    transferred += bytes;
    if (transferred > total) throw new Refusal('update-too-large');
    const now = Date.now();
    if (now - lastReport < PROGRESS_INTERVAL_MS && transferred < total) return;
    lastReport = now;
    const bytesPerSecond = Math.round((transferred * 1000) / Math.max(now - start, 1));
    onProgress({ percent: (transferred / total) * 100, transferred, total, bytesPerSecond });
  };
}
