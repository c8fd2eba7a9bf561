import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { keepForOneUser } from '../accounts/auth-store';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';
import { type AIAgentsState, NO_SET } from './active-set';
import { NO_CONVERSATION, withTurnEdited, withUserMessage } from './conversation/conversation';

interface AIAgentsActions {
  appendUserMessage(content: string): void;
  /** Goes back to what the user said there, and says this instead. Returns what they answered later, by field. */
  editUserTurnAt(userTurnIndex: number, content: string): Record<string, string>;
  clearAll(): void;
}

/** The conversation about new music and what it has led to. Both outlast the application. */
export const useAIAgentsStore = create<AIAgentsState & AIAgentsActions & { userId: string | null }>()(
  persist(
    (set, get) => ({
      ...NO_CONVERSATION,
      ...NO_SET,
      userId: null,

      appendUserMessage: (content) => set((state) => withUserMessage(state, content)),
      editUserTurnAt(userTurnIndex, content) {
        const { conversation, laterAnswers } = withTurnEdited(get(), userTurnIndex, content);
        set(conversation);
        return laterAnswers;
      },
      clearAll: () => set({ ...NO_CONVERSATION, ...NO_SET }),
    }),
    {
      name: 'ai-agents-store',
      merge: (stored, current) => withDefaults(current, stored),
      storage: browserStorage(),
      version: 1,
      partialize: ({ currentFollowUpOptions, offTopicMessage, hydratingMessage, phases, isThinking, ...kept }) => kept,
    },
  ),
);

/** Nobody reads the conversation of another user of this computer. */
keepForOneUser(useAIAgentsStore, () => useAIAgentsStore.getState().clearAll());
