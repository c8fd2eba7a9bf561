/*
 * A menu item that looks up better tags for one track. It asks the main process for the track's
 * fingerprint, hands both to the search of the suggestions store, and tells the outcome in a
 * notice. While this runs, the item is disabled and shows a spinner, so a second click cannot
 * start another search.
 */
import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import CircularProgress from '@mui/material/CircularProgress';
import type { MenuItemProps } from '@mui/material/MenuItem';
import { useState } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { hasHostedCloud } from '../../config/build-settings';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { searchInputFor } from '../../tag-suggestions/search/tracks-to-search';
import { useMetadataSuggestionsStore } from '../../tag-suggestions/suggestions-store';
import { TrackAction } from './track-action';

/** Errors of a request without a connection, after too long a wait, and with a hotel's sign-in page for an answer. */
const NO_ANSWER = ['TypeError', 'TimeoutError', 'SyntaxError'];

interface FindSuggestionsActionProps extends MenuItemProps {
  track: SerializedTrack;
  /**
   * Called when the search is over, whether it found something, found nothing or failed.
   */
  onDone: () => void;
}

/** Searches online for better tags of one track. */
export function FindSuggestionsAction({ track, onDone, ...item }: FindSuggestionsActionProps) {
  const text = useText();
  const [isSearching, setSearching] = useState(false);

  const search = async () => {
    analytics.logContextMenuTagSuggestions('my_music');
    setSearching(true);
    const title = track.tags?.title ?? '';
    try {
      const fingerprint = await askMain('fingerprint:get-by-track', track.id);
      // Read at the time of the click instead of subscribed to, so changes in the store do not
      // render the item again.
      const { searchSingleTrack } = useMetadataSuggestionsStore.getState();
      const suggestion = await searchSingleTrack(searchInputFor(track, fingerprint));
      if (suggestion) showNotice(text('find-suggestions.found', { title }), 'success');
      else showNotice(text('find-suggestions.nothing', { title }), 'info');
    } catch (error) {
      console.error('Failed to search for Tag suggestions:', error);
      const { name, message } = error as Error;
      // Goes by the error's name, since these messages would mean little to the user: a
      // `SyntaxError` gives the text about no connection, while a plain `Error` is shown with its
      // own message. An error from fetching the fingerprint ends up here too.
      const isUnreachable = NO_ANSWER.includes(name);
      showNotice(
        isUnreachable ? text('find-suggestions.unreachable') : text('find-suggestions.failed', { message }),
        'error',
      );
    }
    // Reached after a failure as well, because the catch above does not throw again. Otherwise the
    // item would stay disabled.
    setSearching(false);
    onDone();
  };

  return (
    <TrackAction
      {...item}
      icon={isSearching ? <CircularProgress size={16} /> : <AutoFixHighRounded fontSize="small" />}
      label={text('find-suggestions')}
      aria-label={text(isSearching ? 'suggestions.searching' : 'find-suggestions.label')}
      refusal={hasHostedCloud ? undefined : text('find-suggestions.unavailable')}
      disabled={isSearching}
      onClick={() => void search()}
    />
  );
}
