import { setTimeout as pause } from 'node:timers/promises';
import type { CaptchaReason } from '../../../common/dj-pools';
import type { Site, SiteEvents, SiteView } from '../../../platform/shell-sites';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { CHALLENGE } from './page-signs';

/** Within this time, one challenge is told once. */
const DEDUPE_WINDOW_MS = 30_000;
const POLL_INTERVAL_MS = 1000;
const FRESHNESS_MS = 60_000;

interface CaptchaDetection {
  firstSeenAt: Date;
  lastSeenAt: Date;
  reason: CaptchaReason;
  source: 'http' | 'dom';
}

/** Notices when a pool's site asks whether its visitor is human, and tells the window. */
export class CaptchaDetector {
  readonly #detections = new Map<string, CaptchaDetection>();

  attach(slug: string, site: Site): void {
    site.on('answer', ({ kind, url }, answer) => {
      const reason = ['document', 'xhr', 'fetch'].includes(kind) && reasonOf(url, answer);
      if (reason) this.#record(slug, reason, 'http');
    });
    let isWatched = false;
    site.on('load', (view) => {
      if (view !== site.view || isWatched) return;
      isWatched = true;
      inBackground(`looking for a captcha of ${slug}`, () => this.#watch(slug, view));
    });
  }

  detected(slug: string): CaptchaDetection | undefined {
    const detection = this.#detections.get(slug);
    return detection && { ...detection };
  }

  /** Whether the site has asked a moment ago. */
  isFresh(slug: string): boolean {
    const lastSeenAt = this.#detections.get(slug)?.lastSeenAt;
    // The clock can have been set back since.
    return lastSeenAt !== undefined && Math.abs(Date.now() - lastSeenAt.getTime()) <= FRESHNESS_MS;
  }

  clearDetection(slug: string): void {
    this.#detections.delete(slug);
  }

  async #watch(slug: string, view: SiteView): Promise<void> {
    for (;;) {
      const reason = (await view.glance(CHALLENGE)) as CaptchaReason | null | undefined;
      if (reason) this.#record(slug, reason, 'dom');
      await pause(POLL_INTERVAL_MS, undefined, { ref: false });
    }
  }

  #record(slug: string, reason: CaptchaReason, source: CaptchaDetection['source']): void {
    const now = new Date();
    const known = this.#detections.get(slug);
    if (known && now.getTime() - known.firstSeenAt.getTime() < DEDUPE_WINDOW_MS) {
      known.lastSeenAt = now;
      if (known.reason === 'unknown') known.reason = reason;
      if (source === 'http') known.source = source;
      return;
    }
    this.#detections.set(slug, { firstSeenAt: now, lastSeenAt: now, reason, source });
    logger.info(`[dj-pools] CaptchaDetector: detection recorded slug=${slug} reason=${reason} source=${source}`);
    sendToMainWindow('dj:pools:captcha-detected', { slug, detectedAt: now.toISOString(), reason });
  }
}

function reasonOf(url: string, { status, headers }: SiteEvents['answer'][1]): CaptchaReason | undefined {
  const isMitigated = [403, 503].includes(status) && headers['cf-mitigated']?.toLowerCase().includes('challenge');
  const isChallengePage = status === 403 && /\/cdn-cgi\/|^https:\/\/challenges\.cloudflare\.com\//.test(url);
  if (isMitigated || isChallengePage) return 'cloudflare';
  return status === 429 ? 'unknown' : undefined;
}
