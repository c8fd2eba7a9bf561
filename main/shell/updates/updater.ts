import type { UpdateReleaseInfo } from '../../../common/updates';
import { desktopShell } from '../../../platform/desktop-shell';
import { logger } from '../../logger';
import { getMainWindow, sendToMainWindow } from '../main-window';
import type { UpdateClient } from './update-client';

const DAY = 24 * 60 * 60_000;
/** The start-up waits no longer than this for a sign of life. */
const STALL_LIMIT = 60_000;
/** So long the user sees that the application is about to restart. */
const RESTART_DELAY = 3000;

/**
 * Looks for new versions and tells the window of them. One that is found while the start-up waits is installed without
 * a question; every other one is only offered.
 */
export class Updater {
  /** Lets the start-up go on. There while it waits. */
  private releaseStartup: (() => void) | undefined;
  private watchdog: NodeJS.Timeout | undefined;
  private userAsked = false;
  private release: UpdateReleaseInfo | undefined;
  private downloading: Promise<void> | undefined;
  private readonly timer: NodeJS.Timeout;

  constructor(
    private readonly client: UpdateClient,
    checkInterval = DAY,
  ) {
    this.timer = setInterval(() => this.checkUnasked('Performing scheduled update check...'), checkInterval).unref();
  }

  /** Done when no update was found, when the check failed or when nothing is heard of it any more. Never fails. */
  checkOnStartup(): Promise<void> {
    this.continueStartup();
    return new Promise((resolve) => {
      this.releaseStartup = resolve;
      this.keepStartupWaiting();
      void this.checkUnasked('Checking for updates on startup...');
    });
  }

  /** The user asked, and is told of a failure too, until the next check that nobody asked for. */
  checkForUser(): Promise<UpdateReleaseInfo> {
    this.userAsked = true;
    return this.check();
  }

  async check(): Promise<UpdateReleaseInfo> {
    logger.info('🔄 [UPDATER] Checking for updates...');
    if (this.userAsked) sendToMainWindow('update-checking');
    try {
      const release = await this.client.latestRelease();
      const difference = compareVersions(release.version, desktopShell().process.appVersion);
      if (difference < 0) throw new Error(`Version ${release.version} is older than this one.`);
      if (difference > 0) this.offer(release);
      else this.reportUpToDate(release);
      return release;
    } catch (error) {
      this.reportFailure(error);
      throw error;
    }
  }

  /** Brings the offered update here. A download under way is waited for. */
  download(): Promise<void> {
    this.downloading ??= this.downloadRelease().finally(() => {
      this.downloading = undefined;
    });
    return this.downloading;
  }

  quitAndInstall(): Promise<void> {
    logger.info('🔄 [UPDATER] Installing update now');
    return this.client.quitAndInstall();
  }

  stop(): void {
    clearInterval(this.timer);
    this.continueStartup();
    this.client.finish();
  }

  private async checkUnasked(reason: string): Promise<void> {
    this.userAsked = false;
    logger.info(`🔄 [UPDATER] ${reason}`);
    await this.check().catch(() => undefined); // It has reported its failure.
  }

  private offer(release: UpdateReleaseInfo): void {
    logger.info('🔄 [UPDATER] Update available:', release.version);
    this.release = release;
    if (this.releaseStartup && getMainWindow()) {
      logger.info('🔄 [UPDATER] Mandatory update detected during startup - auto-downloading...');
      sendToMainWindow('update-mandatory', release);
      void this.installDuringStartup();
    } else {
      sendToMainWindow('update-available', release);
    }
  }

  /** The application restarts by itself only while the start-up still waits for it. */
  private async installDuringStartup(): Promise<void> {
    const isAwaited = () => this.releaseStartup !== undefined;
    await this.download().catch(() => undefined); // It has reported its failure, which lets the start-up go on.
    if (!isAwaited()) return;
    clearTimeout(this.watchdog);
    logger.info('🔄 [UPDATER] Mandatory update downloaded - restarting in 3 seconds...');
    await new Promise((resolve) => setTimeout(resolve, RESTART_DELAY));
    if (isAwaited()) await this.quitAndInstall();
    this.continueStartup();
  }

  private async downloadRelease(): Promise<void> {
    try {
      if (!this.release) throw new Error('There is no update to download.');
      const { release } = this;
      await this.client.download(release, (progress) => {
        this.keepStartupWaiting();
        sendToMainWindow('download-progress', progress);
      });
      logger.info('🔄 [UPDATER] Update downloaded:', release.version);
      sendToMainWindow('update-downloaded', release);
    } catch (error) {
      this.reportFailure(error);
      throw error;
    }
  }

  private reportUpToDate(release: UpdateReleaseInfo): void {
    logger.info('🔄 [UPDATER] Update not available:', release.version);
    this.continueStartup();
    sendToMainWindow('update-not-available', release);
  }

  private reportFailure(error: unknown): void {
    logger.error('🔄 [UPDATER] Error in auto-updater:', error);
    if (this.releaseStartup) logger.warn('🔄 [UPDATER] Update check failed during startup - continuing without update');
    else if (!this.userAsked) return;
    sendToMainWindow('update-error', error instanceof Error ? error.message : String(error));
    this.continueStartup();
  }

  /** Something is still happening: the start-up waits on, but not without end. */
  private keepStartupWaiting(): void {
    clearTimeout(this.watchdog);
    if (!this.releaseStartup) return;
    this.watchdog = setTimeout(() => {
      logger.warn('🔄 [UPDATER] No update activity for 60s - continuing startup');
      this.continueStartup();
    }, STALL_LIMIT);
  }

  private continueStartup(): void {
    clearTimeout(this.watchdog);
    this.releaseStartup?.();
    this.releaseStartup = undefined;
  }
}

/** For whoever cannot do without one. */
export function requireUpdater(updater?: Updater): Updater {
  if (!updater) throw new Error('This build has no update feed.');
  return updater;
}

/** Below 0 when the first version is the older one, above 0 when it is the newer one. */
function compareVersions(one: string, other: string): number {
  return one.localeCompare(other, 'en', { numeric: true });
}
