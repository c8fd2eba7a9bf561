import type { DjPoolEvents, PanelBounds } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import type { Slice } from './dj-pool-store';

export type CaptchaNotice = DjPoolEvents['dj:pools:captcha-detected'];

interface PoolView {
  /** The site that this window last asked to show. */
  showingSlug: string | null;
  /** The site that is shown, as the main process tells, and the place that it leaves to the side panel. */
  panelSlug: string | null;
  panelBounds: PanelBounds | null;
  /** The pools whose sites want to know whether a person is there. The latest stands last. */
  captchas: CaptchaNotice[];
}

export interface PoolViewSlice {
  poolView: PoolView;

  showPoolWindow(slug: string): Promise<void>;
  hidePoolWindow(slug: string): Promise<void>;
  forgetShown(slug: string): void;
  onPoolViewBoundsChanged(event: DjPoolEvents['dj:pools:pool-view-bounds-changed']): void;
  onCaptchaDetected(notice: CaptchaNotice): void;
  dismissCaptcha(slug: string): void;
}

export const createPoolViewSlice: Slice<PoolViewSlice> = (set, get) => {
  const change = (part: Partial<PoolView>) => set(({ poolView }) => ({ poolView: { ...poolView, ...part } }));
  const othersThan = (slug: string) => get().poolView.captchas.filter((notice) => notice.slug !== slug);

  return {
    poolView: { showingSlug: null, panelSlug: null, panelBounds: null, captchas: [] },

    showPoolWindow: async (slug) => {
      const { showingSlug } = get().poolView;
      // Where the other one stays, the main process puts it away itself.
      if (showingSlug && showingSlug !== slug)
        await get()
          .hidePoolWindow(showingSlug)
          .catch(() => {});
      await askMain('dj:pools:show-window', { slug });
      change({ showingSlug: slug });
    },

    hidePoolWindow: async (slug) => {
      try {
        await askMain('dj:pools:hide-window', { slug });
      } finally {
        get().forgetShown(slug);
      }
    },

    forgetShown: (slug) => {
      if (get().poolView.showingSlug === slug) change({ showingSlug: null });
    },

    onPoolViewBoundsChanged: ({ slug, panelBounds }) => {
      const { panelSlug, captchas } = get().poolView;
      const hasAnswered = !panelBounds && panelSlug === slug && captchas.some((notice) => notice.slug === slug);
      change({ panelSlug: panelBounds && slug, panelBounds });
      if (hasAnswered) {
        // If the site still asks for a person, the look at it after that tells anew.
        get().dismissCaptcha(slug);
        // Searches that it held up go on.
        get().bumpPoolConnectivity();
      }
      if (panelBounds) return;
      // The user can close the site's window themselves, signed in there or out. It is told again after a look at that.
      get().forgetShown(slug);
      void get().loadSubscriptions();
    },

    onCaptchaDetected: (notice) => change({ captchas: [...othersThan(notice.slug), notice] }),
    dismissCaptcha: (slug) => {
      const others = othersThan(slug);
      if (others.length < get().poolView.captchas.length) change({ captchas: others });
    },
  };
};
