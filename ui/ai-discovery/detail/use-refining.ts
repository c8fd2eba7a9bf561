import { useEffect, useRef, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { queryClient } from '../../services/query-client';
import { refinePlaylist } from '../ai-agents-api';
import { useAIAgentsStore } from '../ai-agents-store';
import { forgetSet, refreshStoredSets, storedSet } from '../stored-sets';

/** Has the service change a set as the user says. */
export function useRefining(id: string) {
  const text = useText();
  const [isRefining, setRefining] = useState(false);
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  /** Says whether the service has taken the words in. */
  const refine = async (message: string): Promise<boolean> => {
    running.current = new AbortController();
    const { signal } = running.current;
    setRefining(true);
    try {
      const { status, followUpMessage } = await refinePlaylist(id, { message }, signal);
      if (signal.aborted) return false;
      if (status === 'off-topic') {
        showNotice(followUpMessage || text('ai.off-topic'), 'info');
        return false;
      }
      if (await readRefined(id, signal)) showNotice(text('ai.refined'), 'success', { autoHideDuration: 2400 });
      return true;
    } catch (error) {
      if (!signal.aborted) {
        const message = explainFailure(error as Error, text) || text('ai.refine.failed');
        showNotice(message, 'warning', { autoHideDuration: 5000 });
      }
      return false;
    } finally {
      // Nobody knows whether the service had changed the set when the page was left.
      if (signal.aborted) forgetSet(id);
      else setRefining(false);
    }
  };
  return { isRefining, refine };
}

/** A set that cannot be read now is no longer here either: its page says so, and offers to read it again. */
async function readRefined(id: string, signal: AbortSignal): Promise<boolean> {
  refreshStoredSets();
  const refined = await queryClient.fetchQuery({ ...storedSet(id), staleTime: 0 }).catch(() => undefined);
  if (signal.aborted) return false;
  if (!refined) {
    forgetSet(id);
    return false;
  }
  const { activePlaylistId, activePlaylistName, brief } = useAIAgentsStore.getState();
  if (activePlaylistId === id) {
    useAIAgentsStore.setState({
      activePlaylistName: refined.name ?? activePlaylistName,
      brief: refined.parsed_query ?? brief,
      tracks: refined.tracks ?? [],
    });
  }
  return true;
}
