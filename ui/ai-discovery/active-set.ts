import type { Conversation } from './conversation/conversation';
import type { AIGeneratedTrack, PlaylistBrief } from './discovery-records';

/** The set that the last conversation has led to, as the service gave it. What the user makes of it is in their playlist. */
interface ActiveSet {
  activePlaylistId: string | null;
  activePlaylistName: string | null;
  brief: PlaylistBrief | null;
  tracks: AIGeneratedTrack[];
  /** The service was asked to change it, and nobody has read since what came of that. */
  isOutdated: boolean;
}

export const NO_SET: ActiveSet = {
  activePlaylistId: null,
  activePlaylistName: null,
  brief: null,
  tracks: [],
  isOutdated: false,
};

export type AIAgentsState = Conversation & ActiveSet;

interface LoadedSet {
  id: string;
  name: string | null;
  brief: PlaylistBrief | null;
  tracks: AIGeneratedTrack[];
}

/** The conversation has led there. */
export const withLoadedSet = <State extends AIAgentsState>(state: State, { id, name, brief, tracks }: LoadedSet) => ({
  ...state,
  activePlaylistId: id,
  activePlaylistName: name,
  brief,
  tracks,
  followUpQuestion: null,
  offTopicMessage: null,
  hydratingMessage: null,
  isThinking: false,
});
