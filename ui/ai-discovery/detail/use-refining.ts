import { useEffect, useRef, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { queryClient } from '../../services/query-client';
import { AIAgentsApiError, refinePlaylist } from '../ai-agents-api';
import { useAIAgentsStore } from '../ai-agents-store';
import { forgetSet, refreshStoredSets, storedSet } from '../stored-sets';

/** Has the service change a set as the user says. */
export function useRefining(id: string) {
  const text = useText();
  const [isRefining, setRefining] = useState(false);
  const running = useRef<AbortController>(undefined);
  useEffect(() => {
    const reading = new AbortController();
    const { activePlaylistId, isOutdated } = useAIAgentsStore.getState();
    if (activePlaylistId === id && isOutdated) void readAnew(id, reading.signal);
    return () => {
      reading.abort();
      running.current?.abort();
    };
  }, [id]);

  /** Says whether the service has taken the words in. */
  const refine = async (message: string): Promise<boolean> => {
    running.current = new AbortController();
    const { signal } = running.current;
    setRefining(true);
    // The application can end before the answer comes, or the connection.
    const wasOutdated = markOutdated(id, true);
    try {
      const { status, followUpMessage } = await refinePlaylist(id, { message }, signal);
      if (signal.aborted) return false;
      if (status === 'off-topic') {
        markOutdated(id, wasOutdated);
        showNotice(followUpMessage || text('ai.off-topic'), 'info');
        return false;
      }
      if (await readRefined(id, signal)) showNotice(text('ai.refined'), 'success', { autoHideDuration: 2400 });
      return true;
    } catch (error) {
      const isRefused = error instanceof AIAgentsApiError && error.status < 500;
      if (isRefused) markOutdated(id, wasOutdated);
      // The set may have changed all the same, and only the answer got lost.
      else await readAnew(id, signal);
      if (!signal.aborted) {
        const message = explainFailure(error as Error, text) || text('ai.refine.failed');
        showNotice(message, 'warning', { autoHideDuration: 5000 });
      }
      return false;
    } finally {
      if (!signal.aborted) setRefining(false);
    }
  };
  return { isRefining, refine };
}

/** A set that cannot be read now is no longer here either: its page says so, and offers to read it again. */
async function readRefined(id: string, signal: AbortSignal): Promise<boolean> {
  refreshStoredSets();
  const isRead = await readAnew(id, signal);
  if (!isRead && !signal.aborted) forgetSet(id);
  return isRead;
}

/** Until the service answers, the set stays as it is: there may be no connection where the user plays. */
async function readAnew(id: string, signal: AbortSignal): Promise<boolean> {
  const query = storedSet(id);
  // One that is under way may bring the set as it was before.
  await queryClient.cancelQueries({ queryKey: query.queryKey });
  const refined = await queryClient.fetchQuery({ ...query, staleTime: 0 }).catch(() => undefined);
  if (signal.aborted || !refined) return false;
  const { activePlaylistId, activePlaylistName, brief } = useAIAgentsStore.getState();
  if (activePlaylistId === id) {
    useAIAgentsStore.setState({
      activePlaylistName: refined.name ?? activePlaylistName,
      brief: refined.parsed_query ?? brief,
      tracks: refined.tracks ?? [],
      isOutdated: false,
    });
  }
  return true;
}

/** Only the set of the last conversation is kept here: others are read each time. Returns what was noted before. */
function markOutdated(id: string, isOutdated: boolean): boolean {
  const { activePlaylistId, isOutdated: before } = useAIAgentsStore.getState();
  if (activePlaylistId === id) useAIAgentsStore.setState({ isOutdated });
  return before;
}
