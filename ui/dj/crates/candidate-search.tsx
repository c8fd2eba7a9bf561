/*
 * Renders a search form and a list of tracks that can be ticked as replacements for a deleted one.
 * What is typed and what is searched for are two states: typing changes only the first, submitting
 * copies it, trimmed, into the second, and the query runs for the second. The ticks follow from
 * the parent's `picked`, and a click only reports the track through `onToggle`, so no choice is
 * kept here.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import MusicNoteRounded from '@mui/icons-material/MusicNoteRounded';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import List from '@mui/material/List';
import ListItemButton from '@mui/material/ListItemButton';
import ListItemText from '@mui/material/ListItemText';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ReadFailure } from '../../kit/answers/read-failure';
import { askMain } from '../../kit/ask-main';
import { SearchField } from '../../kit/fields/search-field';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import type { ReplacementCandidate } from './candidate-list';
import type { DeletedTrackFacts } from './deleted-track-summary';
import { cleanTitleForSearch, primaryArtistForSearch } from './search-terms';

const MOST_RESULTS = 20;

interface CandidateSearchProps {
  deletedTrack: DeletedTrackFacts;
  /** Tracks that are not offered here. */
  hiddenIds: readonly number[];
  picked: readonly ReplacementCandidate[];
  onToggle: (track: ReplacementCandidate) => void;
}

/** Looks for tracks of the library, at first for other versions of the deleted one. */
export function CandidateSearch({ deletedTrack, hiddenIds, picked, onToggle }: CandidateSearchProps) {
  const text = useText();
  // The starting value is worked out on mount alone: another `deletedTrack` does not change the
  // field of a mounted search.
  const [typed, setTyped] = useState(() => termFor(deletedTrack));
  // Equal to the field at first, so that a search starts without a submit, unless there was
  // nothing to start from.
  const [term, setTerm] = useState(typed);
  // The term is part of the key, so each term has its own answer. Submitting the same term again
  // changes no state and asks nothing.
  const { data, isFetching, error, refetch } = useQuery({
    queryKey: ['track-match', term],
    queryFn: () => askMain('track:match', { term }),
    enabled: term !== '',
  });
  // Hidden tracks go before the cut, so that they take up no places: of 25 answers with 3 hidden,
  // 22 remain and 20 are shown.
  const results = data?.filter(({ id }) => !hiddenIds.includes(id)).slice(0, MOST_RESULTS) ?? [];

  return (
    <>
      <Stack
        direction="row"
        spacing={1}
        component="form"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          setTerm(typed.trim());
        }}
      >
        <SearchField
          placeholder={text('crate-picker.search-by')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onClear={() => setTyped('')}
          className={undefined}
          sx={{ flexGrow: 1 }}
        />
        <Button type="submit" variant="outlined" disabled={typed.trim() === ''} loading={isFetching}>
          {text('crate-picker.search')}
        </Button>
      </Stack>
      {error && <ReadFailure message={explainFailure(error, text)} onRetry={refetch} />}
      <List
        dense
        disablePadding
        sx={{ height: 180, overflow: 'auto', border: 1, borderColor: 'divider', borderRadius: 1 }}
      >
        {results.length === 0 && !isFetching && (
          <Typography component="li" color="textSecondary" sx={{ padding: 2, textAlign: 'center' }}>
            {text(data ? 'no-tracks-found' : 'crate-picker.search-for-more')}
          </Typography>
        )}
        {results.map(({ id, filePath, tags }) => {
          // `||` also catches an empty title, and below it the empty string that an empty list of
          // artists joins to. The parent receives these fallback texts too.
          const title = tags?.title || text('unknown-title');
          const artist = tags?.artist?.join(', ') || text('unknown-artist');
          const isPicked = picked.some((track) => track.id === id);
          return (
            <ListItemButton key={id} title={filePath} onClick={() => onToggle({ id, title, artist, filePath })}>
              <Checkbox
                size="small"
                edge="start"
                tabIndex={-1}
                disableRipple
                checked={isPicked}
                sx={{ padding: 0.5 }}
              />
              <MusicNoteRounded fontSize="small" color="disabled" sx={{ marginInline: 1 }} />
              <ListItemText primary={`${artist} - ${title}`} slotProps={{ primary: { noWrap: true } }} />
              {isPicked && <CheckRounded fontSize="small" color="success" />}
            </ListItemButton>
          );
        })}
      </List>
    </>
  );
}

/**
 * Needs both artist and title: "DJ A & MC B" with "Tune (Extended Mix)" gives "DJ A Tune".
 * Otherwise the term is empty, which keeps the query disabled.
 */
function termFor({ artist, title }: DeletedTrackFacts): string {
  return artist && title ? `${primaryArtistForSearch(artist)} ${cleanTitleForSearch(title)}`.trim() : '';
}
