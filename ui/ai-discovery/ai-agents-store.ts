import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { useAuthStore } from '../accounts/auth-store';
import { type AIAgentsState, type LoadedSet, NO_SET, withLoadedSet } from './active-set';
import {
  NO_CONVERSATION,
  withAssistantMessage,
  withQuestion,
  withTurnEdited,
  withUserMessage,
} from './conversation/conversation';
import type { AIGeneratedTrack, DiscoveryPhase, FollowUpOption, PlaylistBrief } from './discovery-records';

interface AIAgentsActions {
  appendUserMessage(content: string): void;
  appendAssistantMessage(content: string, status?: string): void;
  setFollowUpQuestion(
    question: string | null,
    missingField?: string | null,
    hint?: string | null,
    options?: FollowUpOption[] | null,
  ): void;
  setOffTopicMessage(message: string | null): void;
  setHydratingMessage(message: string | null): void;
  setPendingBrief(brief: PlaylistBrief | null): void;
  setPhases(phases: DiscoveryPhase[]): void;
  setIsThinking(isThinking: boolean): void;
  /** Goes back to what the user said there, and says this instead. Returns what they answered later, by field. */
  editUserTurnAt(userTurnIndex: number, content: string): Record<string, string>;

  loadGeneratedPlaylist(set: LoadedSet): void;
  setActivePlaylistName(name: string | null): void;
  replaceTrackAt(position: number, track: AIGeneratedTrack): void;
  insertTrackAt(position: number, track: AIGeneratedTrack): void;
  removeTrackAt(position: number): void;

  /** The set stays. */
  resetConversation(): void;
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
      appendAssistantMessage: (content, status) => set((state) => withAssistantMessage(state, content, status)),
      setFollowUpQuestion: (question, missingField, hint, options) =>
        set((state) => withQuestion(state, { question, missingField, hint, options })),
      setOffTopicMessage: (offTopicMessage) => set({ offTopicMessage }),
      setHydratingMessage: (hydratingMessage) => set({ hydratingMessage }),
      setPendingBrief: (pendingBrief) => set({ pendingBrief }),
      setPhases: (phases) => set({ phases }),
      setIsThinking: (isThinking) => set({ isThinking }),
      editUserTurnAt(userTurnIndex, content) {
        const { conversation, laterAnswers } = withTurnEdited(get(), userTurnIndex, content);
        set(conversation);
        return laterAnswers;
      },

      loadGeneratedPlaylist: (loaded) => set((state) => withLoadedSet(state, loaded)),
      setActivePlaylistName: (activePlaylistName) => set({ activePlaylistName }),
      replaceTrackAt: (position, track) =>
        set(({ tracks }) => ({
          tracks: tracks.map((one) => (one.position === position ? { ...track, position } : one)),
        })),
      insertTrackAt: (position, track) =>
        set(({ tracks }) => {
          const moved = tracks.map((one) => (one.position >= position ? { ...one, position: one.position + 1 } : one));
          return { tracks: [...moved, { ...track, position }].sort((one, other) => one.position - other.position) };
        }),
      removeTrackAt: (position) =>
        set(({ tracks }) => ({
          tracks: tracks.flatMap((one) => {
            if (one.position === position) return [];
            return [one.position > position ? { ...one, position: one.position - 1 } : one];
          }),
        })),

      resetConversation: () => set(NO_CONVERSATION),
      clearAll: () => set({ ...NO_CONVERSATION, ...NO_SET }),
    }),
    {
      name: 'ai-agents-store',
      version: 1,
      partialize: ({ currentFollowUpOptions, offTopicMessage, hydratingMessage, phases, isThinking, ...kept }) => kept,
    },
  ),
);

/** Nobody reads the conversation of another user of this computer. */
useAuthStore.subscribe(
  ({ user }) => user?.id,
  (userId) => {
    const { userId: owner, clearAll } = useAIAgentsStore.getState();
    if (!userId || userId === owner) return;
    if (owner) clearAll();
    useAIAgentsStore.setState({ userId });
  },
  { fireImmediately: true },
);
