import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../../config/browser-storage';
import { withDefaults } from '../../config/with-defaults';

interface BrivoraStore {
  /** In the order in which the user hid them. */
  hiddenEventIds: string[];
  toggleHideEvent(id: string): void;
}

/** What the user does not want to see of their events. The service knows nothing of it. */
export const useBrivoraStore = create<BrivoraStore>()(
  persist(
    (set) => ({
      hiddenEventIds: [],
      toggleHideEvent: (id) =>
        set(({ hiddenEventIds: ids }) => ({
          hiddenEventIds: ids.includes(id) ? ids.filter((hidden) => hidden !== id) : [...ids, id],
        })),
    }),
    {
      name: 'brivora-store',
      merge: (stored, current) => withDefaults(current, stored),
      storage: browserStorage(),
      version: 1,
      partialize: ({ hiddenEventIds }) => ({ hiddenEventIds }),
    },
  ),
);
