/*
 * Shows the library files matched to one song and lets the user tick them, search for others by
 * hand and open a menu on each. Rows come from the song's match data in the playlist store, or
 * from the manual search while the field has words in it. Ticks are written to the store in both
 * cases, and the search results read their ticks back from the song's matches. A song without
 * match data is searched for automatically after a short pause.
 */
import Alert from '@mui/material/Alert';
import CircularProgress from '@mui/material/CircularProgress';
import InputAdornment from '@mui/material/InputAdornment';
import MuiLink from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { FormattedMessage } from 'react-intl';
import { Link } from 'react-router';
import { ReadFailure } from '../../kit/answers/read-failure';
import { Waiting } from '../../kit/answers/waiting';
import { askMain } from '../../kit/ask-main';
import { SearchField } from '../../kit/fields/search-field';
import { showNotice } from '../../kit/notice';
import { BaseTable } from '../../kit/table/base-table';
import { useAfterPause } from '../../kit/use-after-pause';
import { useSettled } from '../../kit/use-settled';
import { TrackContextMenu } from '../../library/tracks/track-context-menu';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useTrackMatchSearch } from '../matching/use-library-matching';
import { creditOf, type TrackMatch, type UniversalPlaylistTrack } from '../playlist';
import { selectionIn } from '../store/match-list';
import { usePlaylistStore } from '../store/playlist-store';
import { matchColumns } from './match-columns';

const SEARCH_PAUSE_MS = 300;
/**
 * Taken once when the module loads, so plain functions outside the components can use them. This
 * needs the store to keep the same functions for its whole life.
 */
const { toggleTrackMatch, addTrackMatch, updateTrackMatch } = usePlaylistStore.getState();

/** The files that may stand for a song. Those that are ticked get exported. */
export function LocalMatchesTable({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const [typed, setTyped] = useState('');
  const { found, isSearching, failure } = useManualSearch(track, typed);
  const { matchTrack, isLoading, error } = useTrackMatchSearch(track);
  // Undefined means that no search has delivered yet. An empty list of matches is a result and
  // starts no new search.
  const isUnsearched = track.matchData === undefined;
  // Whoever looks into a song need not wait until its turn comes. Songs that only scroll past keep theirs.
  useAfterPause([isUnsearched], SEARCH_PAUSE_MS, () => {
    if (isUnsearched) matchTrack();
  });

  const isSearch = found !== undefined;
  // Set when the menu is opened from a row's button. It then goes before the row and anchor that
  // the table itself offers.
  const [menu, setMenu] = useState<{ match: TrackMatch; button: HTMLElement }>();
  const columns = useMemo(
    () =>
      matchColumns({
        text,
        playlistTrackId: track.id,
        // This is the function of the module below, not the store's own toggle.
        onToggle: (match) => toggle(track.id, match),
        onMenu: (match, button) => setMenu({ match, button }),
        isSearch,
      }),
    [text, track.id, isSearch],
  );
  // An empty search result still counts as found and leads to the message for the term, not back
  // to the song's matches.
  const matches = found ?? track.matchData?.matches;

  // Once the manual search has a result, neither the waiting nor the failure of the automatic
  // search is shown.
  return (
    <Matches>
      <SearchField
        placeholder={text('matches.search')}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onClear={() => setTyped('')}
        className={undefined}
        {...(isSearching && { slotProps: { input: { startAdornment: BUSY } } })}
      />
      {(isLoading || isUnsearched) && !found && !error && <Waiting>{text('matches.loading')}</Waiting>}
      {error && isUnsearched && !found && <Failed track={track} error={error} onRetry={matchTrack} />}
      {failure && <Alert severity="error">{explainFailure(failure, text)}</Alert>}
      {matches && !isLoading && (
        <BaseTable
          id="track-matcher"
          data={matches}
          columns={columns}
          emptyStateMessage={isSearch ? <NothingFound term={typed.trim()} /> : <NoMatches track={track} />}
          fixedRowHeight={32}
          actionsMenu={({ selectedRow, menuAnchorEl, setMenuAnchorEl }) => (
            <MatchMenu
              trackId={track.id}
              match={menu?.match ?? selectedRow}
              anchorEl={menu?.button ?? menuAnchorEl}
              onClose={() => {
                // The menu may have been opened in either way, so both anchors are cleared; with
                // one left it would stay open.
                setMenu(undefined);
                setMenuAnchorEl(null);
              }}
            />
          )}
        />
      )}
    </Matches>
  );
}

const BUSY = (
  <InputAdornment position="start">
    <CircularProgress size={18} />
  </InputAdornment>
);

/** What the library has by the words that the user types. Nothing while there are none. */
function useManualSearch(track: UniversalPlaylistTrack, typed: string) {
  const settled = useSettled(typed, SEARCH_PAUSE_MS);
  // Emptying the field works at once, while words wait for the pause: when "blue" is deleted,
  // settled still holds "blue" for up to 300 ms, but the term is already empty.
  const term = typed.trim() === '' ? '' : settled.trim();
  // The former rows stay in place while the next term is fetched, so the table does not flicker.
  // With a gcTime of 0 an unused answer is dropped at once, and a term entered again is asked
  // anew.
  const { data, error, isFetching } = useQuery({
    queryKey: ['tracks', 'match', term],
    queryFn: () => askMain('track:match', { term }),
    enabled: term !== '',
    placeholderData: keepPreviousData,
    gcTime: 0,
    retry: false,
  });
  const { matchData } = track;
  const found = useMemo(() => {
    // The check of the term is needed because the kept rows of the last search can still be in
    // data after the field is emptied.
    if (term === '' || !data) return undefined;
    // The answer knows nothing of ticks. They are looked up by file id in the song's matches, and
    // a file that is not among them is unticked. As matchData is a dependency, a tick shows
    // without another request.
    const chosen = selectionIn(matchData?.matches);
    return data.map((file): TrackMatch => ({ ...file, isSelected: chosen.get(file.id) ?? false }));
  }, [term, data, matchData]);
  return { found, isSearching: isFetching, failure: term === '' ? null : error };
}

/** A file that was found by hand joins the list. */
function toggle(playlistTrackId: string, match: TrackMatch): void {
  // isSelected is the state before the click, so a selected file is being rejected here.
  if (match.isSelected) analytics.logTrackMatchReject();
  else analytics.logTrackMatchAccept();
  // Adding is tried first, with the new state of the tick. Only when addTrackMatch returns a falsy
  // value is the file toggled by its id, so one click never does both.
  if (!addTrackMatch(playlistTrackId, match, !match.isSelected)) toggleTrackMatch(playlistTrackId, match.id);
}

interface MatchMenuProps {
  trackId: string;
  match: TrackMatch | undefined;
  anchorEl: HTMLElement | null;
  onClose: () => void;
}

function MatchMenu({ trackId, match, anchorEl, onClose }: MatchMenuProps) {
  const text = useText();
  return (
    <TrackContextMenu
      anchorEl={anchorEl}
      open={anchorEl !== null}
      track={match}
      onClose={onClose}
      onRescannedTrack={(read) => {
        // Puts the newly read tags into the song's match under the file's id, so the table need
        // not search again.
        updateTrackMatch(trackId, read.id, read);
        showNotice(text('rescan-tags.done'), 'success');
      }}
      onRescanError={() => showNotice(text('rescan-tags.failed'), 'error')}
    />
  );
}

interface FailedProps {
  track: UniversalPlaylistTrack;
  error: Error;
  onRetry: () => void;
}

function Failed({ track, error, onRetry }: FailedProps) {
  const text = useText();
  const artists = creditOf(track);
  // Without any credited artist the message names the song alone.
  const name = artists ? text('track-by', { name: track.name, artists }) : track.name;
  return <ReadFailure message={text('matches.failed', { track: name })} error={error} onRetry={onRetry} />;
}

function NothingFound({ term }: { term: string }) {
  return (
    <Typography sx={{ padding: 2, textAlign: 'center' }}>
      <FormattedMessage id="matches.nothing-found" values={{ term, b: (chunks) => <b>{chunks}</b> }} />
    </Typography>
  );
}

function NoMatches({ track }: { track: UniversalPlaylistTrack }) {
  const text = useText();
  const artists = creditOf(track);
  // As above, the sentence about the artists is used only if there are some. The links lead to
  // where folders are managed and the library can be looked through.
  return (
    <Stack sx={{ alignItems: 'center', gap: 0.5, padding: 2, textAlign: 'center' }}>
      <Typography>
        <FormattedMessage
          id={artists ? 'matches.none-by' : 'matches.none'}
          values={{ name: track.name, artists, b: (chunks) => <b>{chunks}</b> }}
        />
      </Typography>
      <Typography variant="body2">
        <MuiLink component={Link} to="/music/manage-folders">
          {text('matches.manage-folders')}
        </MuiLink>{' '}
        {text('matches.or')}{' '}
        <MuiLink component={Link} to="/music/my-music">
          {text('matches.verify')}
        </MuiLink>
      </Typography>
    </Stack>
  );
}

/**
 * The minimum width of 0 lets this box get narrower than its table inside a flex or grid parent.
 * The class is doubled to outweigh a rule that names it once.
 */
const Matches = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  minWidth: 0,
  '& .main-table.main-table': { marginBottom: 0 },
});
