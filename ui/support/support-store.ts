import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { onOtherUser } from '../accounts/auth-store';

interface SupportStore {
  /** How many messages of each ticket the user has seen. */
  lastSeenMessageCounts: Record<string, number>;
  setLastSeenMessageCount(ticketId: string, count: number): void;
  /** What the user has typed and not sent, by ticket. It outlives the page, and a connection that is lost. */
  drafts: Record<string, string>;
  setDraft(ticketId: string, draft: string): void;
}

export const useSupportStore = create<SupportStore>()(
  persist(
    (set) => ({
      lastSeenMessageCounts: {},
      setLastSeenMessageCount: (ticketId, count) =>
        set(({ lastSeenMessageCounts }) => ({
          lastSeenMessageCounts: { ...lastSeenMessageCounts, [ticketId]: count },
        })),
      drafts: {},
      setDraft: (ticketId, draft) => set(({ drafts }) => ({ drafts: { ...drafts, [ticketId]: draft } })),
    }),
    { name: 'support-store', partialize: ({ lastSeenMessageCounts }) => ({ lastSeenMessageCounts }) },
  ),
);

onOtherUser(() => useSupportStore.setState({ drafts: {} }));
