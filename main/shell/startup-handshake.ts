import { inBackground } from '../in-background';
import { logger } from '../logger';
import { setCanFollowLinks } from './deep-links';
import { setAuthenticated } from './requests';
import { StartupOrchestrator, type StartupSteps } from './startup-orchestrator';

/** A window that nobody signs in to still gets what it can use: news of updates and of volumes. */
const PATIENCE_MS = 30_000;

/** Follows the window from its first report of a signed-in user to the end of the start-up work, and through reloads. */
export class StartupHandshake {
  #rendererReady = false;
  #startupCompleted = false;
  #orchestrator: StartupOrchestrator | undefined;
  readonly #steps: StartupSteps;

  constructor(steps: StartupSteps) {
    this.#steps = steps;
  }

  /** The window's screens are there, with a signed-in user. */
  signIn(): void {
    const signal = this.#rendererReady
      ? 'ready after timeout - attempting full pipeline'
      : 'signaled ready - triggering startup operations';
    logger.info(`🔄 [RENDERER] Renderer ${signal}`);
    this.#rendererReady = true;
    setAuthenticated(true);
    setCanFollowLinks(true);
    if (this.#startupCompleted) {
      logger.info('🔄 [RENDERER] Startup already completed this session — skipping re-run, dismissing overlay');
      this.#orchestrator?.signalStartupComplete();
    } else if (this.#orchestrator) {
      logger.info('🔄 [RENDERER] Startup orchestrator already running, skipping duplicate');
    } else {
      inBackground('running the start-up', () => this.#runStartup());
    }
  }

  /** The window loads its page again. A start-up under way begins anew when the page reports itself. */
  pageLoads(): void {
    logger.info('🔄 [WINDOW] Page refresh detected - resetting renderer ready state');
    this.#rendererReady = false;
    setCanFollowLinks(false);
    if (this.#startupCompleted) {
      logger.info(
        '🔄 [WINDOW] Startup already complete - keeping orchestrator alive, overlay re-synced on renderer ready',
      );
    } else {
      this.stop();
    }
  }

  /** Does not wait for a sign-in for ever: what needs no user starts without one. */
  armTimeout(): void {
    setTimeout(() => {
      if (!this.#rendererReady) inBackground('starting without a user', () => this.#startWithoutUser());
    }, PATIENCE_MS).unref();
  }

  stop(): void {
    this.#orchestrator?.cleanup();
    this.#orchestrator = undefined;
  }

  async #runStartup(): Promise<void> {
    logger.info('🔄 [RENDERER] Starting sequential startup pipeline via StartupOrchestrator...');
    const orchestrator = new StartupOrchestrator(this.#steps);
    this.#orchestrator = orchestrator;
    await orchestrator.runStartupSequence();
    if (this.#orchestrator === orchestrator) this.#startupCompleted = true;
  }

  async #startWithoutUser(): Promise<void> {
    logger.warn('⏰ [TIMEOUT] Renderer ready timeout after 30s - forcing startup operations');
    this.#rendererReady = true;
    // Whoever types their first sign-in must not see the application restart.
    inBackground('checking for updates without a user', () => this.#steps.offerUpdate?.());
    logger.info('⏰ [TIMEOUT] Starting volume detection monitoring...');
    try {
      await this.#steps.startVolumeMonitoring?.();
    } catch (error) {
      logger.error('⏰ [TIMEOUT] Failed to start volume monitoring:', error);
    }
    logger.info('⏰ [TIMEOUT] Skipping library scan (waiting for user authentication)');
  }
}
