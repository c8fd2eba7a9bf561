import type { CaptchaReason } from '../../../common/dj-pools';
import type { Site, SiteEvents, SiteView } from '../../../platform/desktop-shell';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';

/** Within this time, one challenge is told once. */
const DEDUPE_WINDOW_MS = 30_000;
const POLL_INTERVAL_MS = 1000;
const FRESHNESS_MS = 60_000;

export interface CaptchaDetection {
  firstSeenAt: Date;
  lastSeenAt: Date;
  reason: CaptchaReason;
  source: 'http' | 'dom';
}

/**
 * Yields the reason when the page asks whether its visitor is human. Many pages hold such a check that asks nobody: it has
 * no size, or stands out of sight.
 */
const CHALLENGE = `(() => {
  const frames = ['challenges.cloudflare.com', 'google.com/recaptcha/', 'recaptcha.net/', 'hcaptcha.com'];
  const widgets = ['cf-turnstile', 'g-recaptcha', 'h-captcha'].map((name) => 'div.' + name + '[data-sitekey]');
  const found = document.querySelectorAll([...frames.map((host) => 'iframe[src*="' + host + '"]'), ...widgets].join());
  const challenge = [...found].find((element) => {
    const { width, height, right, bottom } = element.getBoundingClientRect();
    const isSilent = element.dataset.size === 'invisible' || (element.src ?? '').includes('size=invisible');
    return !isSilent && width > 0 && height > 0 && right > 0 && bottom > 0 && element.checkVisibility({ visibilityProperty: true });
  });
  if (!challenge) return null;
  const name = (challenge.src ?? '') + ' ' + challenge.className;
  return /cloudflare|cf-turnstile/.test(name) ? 'cloudflare' : /g?-?recaptcha/.test(name) ? 'recaptcha' : 'unknown';
})()`;

/** Notices when a pool's site asks whether its visitor is human, and tells the window. */
export class CaptchaDetector {
  readonly #detections = new Map<string, CaptchaDetection>();

  attach(slug: string, site: Site): void {
    site.on('answer', ({ kind, url }, answer) => {
      const reason = ['document', 'xhr', 'fetch'].includes(kind) && reasonOf(url, answer);
      if (reason) this.#record(slug, reason, 'http');
    });
    let timer: NodeJS.Timeout | undefined;
    site.on('load', (view) => {
      if (view !== site.view || timer) return;
      timer = setInterval(
        () => inBackground(`looking for a captcha of ${slug}`, () => this.#poll(slug, view)),
        POLL_INTERVAL_MS,
      );
      timer.unref();
    });
  }

  detected(slug: string): CaptchaDetection | undefined {
    const detection = this.#detections.get(slug);
    return detection && { ...detection };
  }

  isFresh(slug: string): boolean {
    const lastSeenAt = this.#detections.get(slug)?.lastSeenAt;
    return lastSeenAt !== undefined && Date.now() - lastSeenAt.getTime() <= FRESHNESS_MS;
  }

  clearDetection(slug: string): void {
    this.#detections.delete(slug);
  }

  async #poll(slug: string, view: SiteView): Promise<void> {
    const reason = (await view.glance(CHALLENGE)) as CaptchaReason | null | undefined;
    if (reason) this.#record(slug, reason, 'dom');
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
