/*
 * Keeps the number of seen messages for each ticket and persists it through browserStorage.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';

interface SupportStore {
  /** How many messages of each ticket the user has seen. */
  lastSeenMessageCounts: Record<string, number>;
  setLastSeenMessageCount(ticketId: string, count: number): void;
}

export const useSupportStore = create<SupportStore>()(
  persist(
    (set) => ({
      lastSeenMessageCounts: {},
      // Copies the record, so the counts of other tickets stay and subscribers get a new object.
      // The new count replaces the old one, even if it is lower.
      setLastSeenMessageCount: (ticketId, count) =>
        set(({ lastSeenMessageCounts }) => ({
          lastSeenMessageCounts: { ...lastSeenMessageCounts, [ticketId]: count },
        })),
    }),
    { name: 'support-store', merge: (stored, current) => withDefaults(current, stored), storage: browserStorage() },
  ),
);
