/*
 * Sends an artist and title, or a free term, to the main process as a track:match request and
 * lists the files that come back. The fields live in one query object, which can be filled from
 * the address when the page opens. Submitting the form starts the request; its answer replaces the
 * listed files, and a failure empties them and shows an alert.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useMutation } from '@tanstack/react-query';
import { type SubmitEvent, useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { FoundTrack } from '../../common/library';
import { askMain } from '../kit/ask-main';
import { MainCard } from '../kit/cards/main-card';
import { BaseTable } from '../kit/table/base-table';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { fileColumns, fileNameColumn } from './track-panel/file-columns';

/** Tries out by hand how the library is searched for the songs of playlists. */
export default function TrackMatcherTestPage() {
  const text = useText();
  const { query, setQuery } = useQueryOfAddress();
  const { artist, title, term } = query;
  const [found, setFound] = useState<FoundTrack[]>([]);
  const { mutate, error, isPending, reset } = useMutation({
    // A term takes precedence, which is why the other two fields are disabled while it is filled.
    // Empty fields are sent as undefined, not as empty text: with only a title of "Harbour",
    // artist is undefined.
    mutationFn: async (): Promise<FoundTrack[]> =>
      askMain('track:match', term ? { term } : { artist: artist || undefined, title: title || undefined }),
    onSuccess: setFound,
    // Otherwise the files of an earlier search would stand below the alert as if they belonged to
    // it.
    onError: () => setFound([]),
  });
  const columns = useMemo(() => [...fileColumns<FoundTrack>(text), fileNameColumn<FoundTrack>(text)], [text]);
  const search = (event: SubmitEvent) => {
    // The browser would otherwise submit the form itself and load the page anew.
    event.preventDefault();
    if (artist || title || term) return mutate();
    // With all fields empty nothing is asked. The reset takes away the alert of an earlier
    // failure, and the list is emptied with it.
    reset();
    setFound([]);
  };
  // Gives a text field its value and its change handler, to be spread into it. Each change copies
  // the query, so the other two fields keep their text.
  const field = (name: keyof typeof query) => ({
    value: query[name],
    onChange: ({ target }: { target: { value: string } }) => setQuery({ ...query, [name]: target.value }),
  });

  return (
    <>
      <MainCard sx={{ flexShrink: 0, marginBottom: 2 }}>
        <Stack component="form" onSubmit={search} sx={{ alignItems: 'start', gap: 1.5 }}>
          <Typography variant="subtitle1" component="h2">
            {text('matcher.by-names')}
          </Typography>
          <Stack direction="row" sx={{ width: '100%', gap: 2 }}>
            <TextField fullWidth label={text('artist')} disabled={term !== ''} {...field('artist')} />
            <TextField fullWidth label={text('title')} disabled={term !== ''} {...field('title')} />
          </Stack>
          <Typography variant="subtitle1" component="h2">
            {text('matcher.by-term')}
          </Typography>
          <TextField fullWidth label={text('matcher.term')} {...field('term')} />
          <Button type="submit" variant="contained" disabled={isPending}>
            {text(isPending ? 'matcher.searching' : 'matcher.search')}
          </Button>
        </Stack>
      </MainCard>
      {error && <Alert severity="error">{explainFailure(error, text)}</Alert>}
      <BaseTable id="track-matcher-test" data={found} columns={columns} emptyStateMessage={text('matcher.none')} />
    </>
  );
}

/** What the address asks for goes into the fields, and leaves the address. */
function useQueryOfAddress() {
  const [parameters, setParameters] = useSearchParams();
  const [query, setQuery] = useState({ artist: '', title: '', term: '' });
  useEffect(() => {
    const artist = parameters.get('artist') ?? '';
    const title = parameters.get('title') ?? '';
    // Also ends the second run, which follows when the parameters are cleared below.
    if (!artist && !title) return;
    // A parameter that is absent leaves its field alone: an address with only a title keeps the
    // artist already entered.
    setQuery((before) => ({ ...before, artist: artist || before.artist, title: title || before.title }));
    // Replaces the history entry, so that going back does not return to the address with the
    // parameters and fill the fields again.
    setParameters({}, { replace: true });
  }, [parameters, setParameters]);
  return { query, setQuery };
}
