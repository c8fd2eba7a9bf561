import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { UpdateReleaseInfo } from '../../../common/updates';
import { desktopShell } from '../../../platform/desktop-shell';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { getMainWindow, sendToMainWindow } from '../main-window';
import { FeedTrouble, type UpdateClient } from './update-client';

const DAY_MS = 24 * 60 * 60_000;
/** The start-up waits no longer than this for a sign of life. */
const STALL_LIMIT_MS = 60_000;
/** A feed in trouble is asked again during the start-up, after this time and then after twice as long. */
const RETRY_DELAY_MS = 10_000;
const ATTEMPTS = 3;
/** How long the user sees that the application is about to restart. */
const RESTART_DELAY_MS = 3000;

/**
 * Looks for new versions and tells the window of them. One that is found while the start-up waits is installed without
 * a question; every other one is only offered.
 */
export class Updater {
  /** Lets the start-up go on. There while it waits. */
  #releaseStartup: (() => void) | undefined;
  /** What the start-up waits for at most: the next sign of life, or the next attempt. */
  #startupTimer: NodeJS.Timeout | undefined;
  #userAsked = false;
  #release: UpdateReleaseInfo | undefined;
  #downloading: Promise<void> | undefined;
  readonly #checkTimer: NodeJS.Timeout;
  readonly #client: UpdateClient;

  constructor(client: UpdateClient, checkIntervalMs = DAY_MS) {
    this.#client = client;
    const check = () => inBackground('checking for updates on schedule', () => this.#checkOnSchedule());
    this.#checkTimer = setInterval(check, checkIntervalMs).unref();
  }

  /** Done when no update was found, when the check failed or when nothing is heard of it any more. Never fails. */
  checkOnStartup(): Promise<void> {
    this.#continueStartup();
    return new Promise((resolve) => {
      this.#releaseStartup = resolve;
      this.#tryOnStartup(1);
    });
  }

  /** The user asked, and is told of a failure too, until the next check that nobody asked for. */
  checkForUser(): Promise<UpdateReleaseInfo> {
    this.#userAsked = true;
    return this.check();
  }

  async check(): Promise<UpdateReleaseInfo> {
    try {
      return await this.#look();
    } catch (error) {
      this.#reportFailure(error);
      throw error;
    }
  }

  /** Nobody asked: an update is offered, and a failure is told to nobody. */
  async checkUnasked(): Promise<void> {
    this.#userAsked = false;
    await this.check().catch(() => undefined); // It has reported its failure.
  }

  /** Brings the offered update here. A download under way is waited for. */
  download(): Promise<void> {
    this.#downloading ??= this.#downloadRelease().finally(() => {
      this.#downloading = undefined;
    });
    return this.#downloading;
  }

  quitAndInstall(): Promise<void> {
    return this.#client.quitAndInstall();
  }

  stop(): void {
    clearInterval(this.#checkTimer);
    logger.info('Update check interval cleared');
    this.#continueStartup();
    this.#client.finish();
  }

  async #checkOnSchedule(): Promise<void> {
    logger.info('Performing scheduled 24-hour update check...');
    await this.checkUnasked();
  }

  #tryOnStartup(attempt: number): void {
    inBackground('checking for updates on startup', () => this.#attemptOnStartup(attempt));
  }

  async #attemptOnStartup(attempt: number): Promise<void> {
    const count = `(attempt ${attempt}/${ATTEMPTS})`;
    this.#userAsked = false;
    this.#keepStartupWaiting();
    logger.info(`Checking for updates on startup ${count}...`);
    try {
      await this.#look();
    } catch (error) {
      logger.error(`Failed to check for updates on startup ${count}:`, error);
      const isWorthAnother = error instanceof FeedTrouble && attempt < ATTEMPTS;
      if (isWorthAnother && this.#releaseStartup) return this.#retryOnStartup(attempt);
      if (attempt > 1) logger.warn('🔄 [UPDATER] Max retry attempts reached - continuing startup without update');
      this.#reportFailure(error);
    }
  }

  #retryOnStartup(attempt: number): void {
    const delay = attempt * RETRY_DELAY_MS;
    logger.info(`Retrying update check in ${delay / 1000}s...`);
    clearTimeout(this.#startupTimer);
    this.#startupTimer = setTimeout(() => this.#tryOnStartup(attempt + 1), delay);
  }

  async #look(): Promise<UpdateReleaseInfo> {
    logger.info('Checking for updates...');
    if (this.#userAsked) sendToMainWindow('update-checking');
    const release = await this.#client.latestRelease();
    const difference = compareVersions(release.version, desktopShell().process.appVersion);
    if (difference < 0) throw new Refusal('update-older', { version: release.version });
    if (difference > 0) this.#offer(release);
    else this.#reportUpToDate(release);
    return release;
  }

  #offer(release: UpdateReleaseInfo): void {
    logger.info('Update available:', release);
    this.#release = release;
    if (this.#releaseStartup && getMainWindow()) {
      logger.info('🔄 [UPDATER] Mandatory update detected during startup - auto-downloading...');
      sendToMainWindow('update-mandatory', release);
      inBackground('installing an update during the start-up', () => this.#installDuringStartup());
    } else {
      sendToMainWindow('update-available', release);
    }
  }

  /** The application restarts by itself only while the start-up still waits for it. */
  async #installDuringStartup(): Promise<void> {
    const isAwaited = () => this.#releaseStartup !== undefined;
    await this.download().catch(() => undefined); // It has reported its failure, which lets the start-up go on.
    if (!isAwaited()) return;
    clearTimeout(this.#startupTimer);
    logger.info('🔄 [UPDATER] Mandatory update downloaded - restarting in 3 seconds...');
    await new Promise((resolve) => setTimeout(resolve, RESTART_DELAY_MS));
    if (isAwaited()) {
      logger.info('🔄 [UPDATER] Installing update now');
      await this.quitAndInstall();
    }
    this.#continueStartup();
  }

  async #downloadRelease(): Promise<void> {
    try {
      const release = this.#release;
      if (!release) throw new Refusal('no-update');
      await this.#client.download(release, (progress) => {
        this.#keepStartupWaiting();
        const { bytesPerSecond, percent, transferred, total } = progress;
        logger.info(`Download speed: ${bytesPerSecond} - Downloaded ${percent}% (${transferred}/${total})`);
        sendToMainWindow('download-progress', progress);
      });
      logger.info('Update downloaded:', release);
      sendToMainWindow('update-downloaded', release);
    } catch (error) {
      this.#reportFailure(error);
      throw error;
    }
  }

  #reportUpToDate(release: UpdateReleaseInfo): void {
    logger.info('Update not available:', release);
    if (this.#releaseStartup) logger.info('🔄 [UPDATER] No update available - continuing startup...');
    this.#continueStartup();
    sendToMainWindow('update-not-available', release);
  }

  #reportFailure(error: unknown): void {
    const failure = failureOf(error);
    logger.error('Error in auto-updater:', error);
    if (this.#releaseStartup) {
      logger.warn('🔄 [UPDATER] Update check failed during startup - continuing without update');
    } else if (!this.#userAsked) {
      logger.debug('Suppressing error notification for automatic check:', failure.error);
      return;
    }
    sendToMainWindow('update-error', failure);
    this.#continueStartup();
  }

  /** Something is still happening: the start-up waits on, but not without end. */
  #keepStartupWaiting(): void {
    clearTimeout(this.#startupTimer);
    if (!this.#releaseStartup) return;
    this.#startupTimer = setTimeout(() => {
      logger.warn('🔄 [UPDATER] No update activity for 60s - continuing startup');
      this.#continueStartup();
    }, STALL_LIMIT_MS);
  }

  #continueStartup(): void {
    clearTimeout(this.#startupTimer);
    this.#releaseStartup?.();
    this.#releaseStartup = undefined;
  }
}

/** For requests that make no sense without an updater. */
export function requireUpdater(updater?: Updater): Updater {
  if (!updater) throw new Refusal('no-update-feed');
  return updater;
}

/** Below 0 when the first version is the older one, above 0 when it is the newer one. */
function compareVersions(one: string, other: string): number {
  return one.localeCompare(other, 'en', { numeric: true });
}
