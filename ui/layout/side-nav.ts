import { create } from 'zustand';

/** From this width on, the sidebar has room to stand open beside a table. */
export const WIDE_WINDOW = '(min-width: 1440px)';

interface SideNav {
  isOpen: boolean;
  toggle(to?: { isOpen: boolean }): void;
}

export const useSideNav = create<SideNav>((set, get) => ({
  isOpen: window.matchMedia(WIDE_WINDOW).matches,
  toggle: (to) => set(to ?? { isOpen: !get().isOpen }),
}));
