/*
 * Joins the track list, the user's choice of tracks and the stored tag suggestions into one
 * screen. The list comes from useTracks, the search and filters from a store outside the
 * component, and useChosenIds turns the filters into the ids to show. The table gets the full list
 * together with those ids, while the filter panel gets figures that may lag a step behind. Changes
 * made in the panel, the chip and the review bar go back to the store, whose new state renders the
 * screen again.
 */
import CreateNewFolderOutlined from '@mui/icons-material/CreateNewFolderOutlined';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import { memo, useDeferredValue, useEffect, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { SerializedTrack } from '../../../common/library';
import { ReadFailure } from '../../kit/answers/read-failure';
import { askMain } from '../../kit/ask-main';
import { useFilterReport } from '../../kit/fields/use-filter-report';
import { showNotice } from '../../kit/notice';
import { PageHeader } from '../../kit/page/page-header';
import { decadeName } from '../../kit/values/decade-name';
import { useText } from '../../locales/use-text';
import type { SuggestedTrack } from '../../tag-suggestions/bulk/bulk-review';
import { type ReviewedField, TagSuggestionBulkDialog } from '../../tag-suggestions/bulk/tag-suggestion-bulk-dialog';
import { TagSuggestionReviewBar } from '../../tag-suggestions/review/tag-suggestion-review-bar';
import type { SuggestedField } from '../../tag-suggestions/suggested-field';
import { useMetadataSuggestionsStore } from '../../tag-suggestions/suggestions-store';
import { DeletedTracksLink } from '../deleted-tracks/deleted-tracks-link';
import { GlobalScannerButtons } from '../global-scanner-buttons';
import { FilterPanel } from './filter-panel';
import { useLinkedTracks } from './linked-tracks';
import { EmptyLibrary, MyMusicTable } from './my-music-table';
import { choose, setSearchQuery, setSuggestionFilter, useShownTracks } from './shown-tracks';
import { TABLE_ID } from './table-id';
import { countTracks, EVERYTHING, isValueFilter, type TrackChoice, type TrackCounts } from './track-filters';
import { useChosenIds } from './use-chosen-ids';
import { rememberFirstTracks, useTracks } from './use-tracks';

/** The library's main screen. */
export default function MyMusic() {
  const text = useText();
  const navigate = useNavigate();
  // Tracks can be there before isWhole is true: the table then shows what has come and says that
  // it is loading. An error with isWhole set is reported as an outdated list, and one without it
  // as a failed load.
  const { tracks, loadedAt, isWhole, error, reload } = useTracks();
  const { searchQuery, choice, suggestionFilter } = useShownTracks();
  // Holds the field and its tracks as they were at the click, so a later change to the list does
  // not alter what the dialog was given.
  const [reviewedField, setReviewedField] = useState<ReviewedField>();
  // Undefined when neither filter is set, which is not the same as an empty set: that one means no
  // track fits.
  const shownIds = useChosenIds(tracks, loadedAt, choice, suggestionFilter);

  useDriveCheck();
  useLinkedTracks(isWhole ? tracks : undefined);
  useStoredSuggestions();
  useFilterReport('my_music', 'metadata', choice.filter);
  // Joined into one string, so that a new array with the same types in the same order is still the
  // same value: mp3 and wav give 'mp3,wav'.
  useFilterReport('my_music', 'file_type', choice.fileTypes.join(','));
  // Counting waits for the whole library, as figures from a part of it would be too low.
  const counts = useCounts(isWhole ? tracks : undefined, choice);
  // The choice is compared by identity, so a copy with equal contents does not count as
  // EVERYTHING. Rows left by a search or filter must not be remembered as the first ones of the
  // library.
  const isEverythingShown = isWhole && choice === EVERYTHING && suggestionFilter === 'none' && searchQuery === '';

  return (
    <>
      <Head />
      {error && (
        <ReadFailure message={text(isWhole ? 'my-music.outdated' : 'my-music.failed')} error={error} onRetry={reload} />
      )}
      {tracks?.length === 0 && <EmptyLibrary onAddFolder={() => void navigate('/music/manage-folders?autoAdd=true')} />}
      {tracks && tracks.length > 0 && (
        <>
          <TagSuggestionReviewBar
            tableId={TABLE_ID}
            filterType={suggestionFilter}
            onFilterTypeChange={setSuggestionFilter}
            onBulkApply={(field) => setReviewedField({ field, tracks: withSuggestions(tracks, field) })}
          />
          <FilterPanel
            searchQuery={searchQuery}
            onSearchChange={setSearchQuery}
            choice={choice}
            onChoose={choose}
            counts={counts}
          />
          <ValueChip choice={choice} onClear={() => choose({ ...choice, filter: null, value: null })} />
          <MyMusicTable
            tracks={tracks}
            isLoading={!isWhole && !error}
            shownIds={shownIds}
            filterName={JSON.stringify([choice, suggestionFilter])}
            searchQuery={searchQuery}
            onRowsShown={isEverythingShown ? rememberFirstTracks : undefined}
          />
          <TagSuggestionBulkDialog reviewed={reviewedField} onClose={() => setReviewedField(undefined)} />
        </>
      )}
    </>
  );
}

/** Asks which drives are there; when the library did not know it, the tracks come anew. */
function useDriveCheck(): void {
  // The answer is not used here and a failure is only logged, so the screen goes on with the list
  // it has.
  useEffect(() => {
    askMain('volume:checkStatus').catch((error) => console.error('Error checking volume status:', error));
  }, []);
}

/** Tag suggestions are loaded once the window is ready. When that has failed, this is another try. */
function useStoredSuggestions(): void {
  const text = useText();
  // Read without subscribing, so that a change in the suggestions does not render the whole screen
  // through this hook.
  const { loadSuggestions } = useMetadataSuggestionsStore.getState();
  useEffect(() => {
    loadSuggestions().catch((error) => {
      console.error('[MetadataSuggestionsStore] Error loading search state:', error);
      showNotice(text('suggestions.load-failed'), 'error');
    });
  }, [loadSuggestions, text]);
}

/**
 * Filters and pairs in one pass: a track adds one entry or, with an empty array, none. Of three
 * tracks, one with a suggestion for this field, one with a suggestion for another field only and
 * one without any, just the first comes back. The caller hands over the full list, so tracks that
 * a search or filter hides are included.
 */
function withSuggestions(tracks: SerializedTrack[], field: SuggestedField): SuggestedTrack[] {
  // Runs in a click handler, where hooks are not allowed, and so reads the store as it is at that
  // moment.
  const { suggestions } = useMetadataSuggestionsStore.getState();
  return tracks.flatMap((track) => {
    const suggestion = suggestions.get(track.id);
    return suggestion?.fields[field] ? { track, suggestion } : [];
  });
}

/**
 * Without props, memo lets it sit out the renders of MyMusic, such as after a new search. Its own
 * hooks can still render it.
 */
const Head = memo(function Head() {
  const text = useText();
  return (
    <PageHeader description={text('my-music.description')}>
      <GlobalScannerButtons />
      <Button variant="outlined" startIcon={<CreateNewFolderOutlined />} component={Link} to="/music/manage-folders">
        {text('manage-folders')}
      </Button>
      <DeletedTracksLink />
    </PageHeader>
  );
});

/** A filter that came with a link has no button of its own. */
function ValueChip({ choice: { filter, value }, onClear }: { choice: TrackChoice; onClear: () => void }) {
  const text = useText();
  // Leaves out the counted filters, which need no value, and unknown names from a link. The check
  // also narrows the type, so that the text key below is a known one.
  if (!value || !isValueFilter(filter)) return null;
  // Only the label changes: '120-128' is shown with an en dash, while the stored value keeps the
  // hyphen that the filter splits at. A digit is needed on both sides, so 'Hip-Hop' and '2-step'
  // stay as they are.
  const shown = filter === 'byEra' ? decadeName(value, text) : value.replace(/^(\d+)-(?=\d)/, '$1–');
  return (
    <Stack direction="row" sx={{ marginBottom: 1.5 }}>
      <Chip variant="outlined" size="small" label={text(`filter.${filter}`, { value: shown })} onDelete={onClear} />
    </Stack>
  );
}

/** The table answers to a new choice first, the figures follow. */
function useCounts(tracks: SerializedTrack[] | undefined, choice: TrackChoice): TrackCounts | undefined {
  // An urgent render still gets the previous list and choice. React then renders again in the
  // background with the new ones, and only there are the tracks counted anew.
  const [countedTracks, countedChoice] = [useDeferredValue(tracks), useDeferredValue(choice)];
  return countedTracks && countOnce(countedTracks, countedChoice);
}

/**
 * One entry for each list, which goes when the list itself is no longer held. This relies on a
 * changed library being a new array: one changed in place would still get its old figures.
 */
const lastCounts = new WeakMap<SerializedTrack[], { choice: TrackChoice; counts: TrackCounts }>();

/** React forgets what it has worked out when something urgent interrupts it, and would count a big library again. */
function countOnce(tracks: SerializedTrack[], choice: TrackChoice): TrackCounts {
  const last = lastCounts.get(tracks);
  // By identity again: an equal choice in a new object is counted afresh.
  if (last?.choice === choice) return last.counts;
  const counts = countTracks(tracks, choice);
  // Replaces the figures of the previous choice, so going back and forth between two choices
  // counts each time.
  lastCounts.set(tracks, { choice, counts });
  return counts;
}
