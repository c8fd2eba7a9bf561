/*
 * Ties the tag suggestions to the ready flag of the library scan store. One effect loads them and
 * keeps them in step with tracks that leave or come back; the other runs the automatic search
 * where the build has a hosted cloud. Both start when the flag becomes true, and undo their work
 * when it becomes false or the component goes.
 */
import { useEffect } from 'react';
import { hasHostedCloud } from '../config/build-settings';
import { useFingerprintStore } from '../duplicates/fingerprint-store';
import { onRequestDone } from '../kit/ask-main';
import { joinSubscriptions } from '../kit/subscriptions';
import { useLibraryScanStore } from '../library/library-scan-store';
import { onTracksRemoved } from '../library/tracks-changed';
import { AutomaticSearch } from '../tag-suggestions/search/automatic-search';
import { useMetadataSuggestionsStore } from '../tag-suggestions/suggestions-store';

/** Many tracks leave the library or come back, together with their suggestions. */
const CHANGES_TRACKS = ['folder:remove', 'track:restore-deleted'];

/** As long as a user is signed in, loads the tag suggestions and has new tracks searched for. */
export function useTagSuggestions(): void {
  const isReady = useLibraryScanStore(({ isRendererReady }) => isRendererReady);

  useEffect(() => {
    if (!isReady) return;
    const { loadSuggestions, reloadSuggestions, forgetTracks } = useMetadataSuggestionsStore.getState();
    const logFailure = (error: Error) => console.error('[MetadataSuggestionsStore] Error loading search state:', error);
    loadSuggestions().catch(logFailure);
    return joinSubscriptions([
      onTracksRemoved(forgetTracks),
      onRequestDone((request) => {
        // The listener is told of other requests too; only the listed ones cause a reload.
        if (CHANGES_TRACKS.includes(request)) reloadSuggestions().catch(logFailure);
      }),
    ]);
  }, [isReady]);

  useEffect(() => {
    if (!isReady || !hasHostedCloud) return;
    const search = new AutomaticSearch();
    const look = () => void search.look(true);
    const { setOnGenerationComplete } = useFingerprintStore.getState();
    // A finished library scan and a finished fingerprint run both lead to the same new look.
    const stopListening = useLibraryScanStore.getState().subscribeToScanComplete('ai-search-trigger', look);
    setOnGenerationComplete(look);
    search.start();
    // The two triggers are taken away before the search stops, so neither calls on a stopped
    // search.
    return () => {
      stopListening();
      setOnGenerationComplete(undefined);
      search.stop();
    };
  }, [isReady]);
}
