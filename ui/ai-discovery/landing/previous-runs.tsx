/*
 * Lists the user's stored sets in a paged table, from which one can be opened or deleted. The list
 * comes from a shared infinite query, and the pager cuts out the rows that the table gets. A click
 * on a row's delete button travels up as a set kept in state, and that state is what opens the
 * dialog. Once the dialog reports success, the traces of the set are cleared and a notice appears.
 * Names pass through one hook, so table, dialog and notice agree on what a set is called.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import MuiLink from '@mui/material/Link';
import Table from '@mui/material/Table';
import TableBody from '@mui/material/TableBody';
import TableCell from '@mui/material/TableCell';
import TableContainer from '@mui/material/TableContainer';
import TableHead from '@mui/material/TableHead';
import TableRow from '@mui/material/TableRow';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import { PageMessage } from '../../kit/answers/page-message';
import { ReadFailure } from '../../kit/answers/read-failure';
import { TitledCard } from '../../kit/cards/titled-card';
import { PagerBar, usePager } from '../../kit/fields/pager';
import { showNotice } from '../../kit/notice';
import { dateLocale } from '../../locales/date-locale';
import { useText } from '../../locales/use-text';
import { changesKey, useLastingChanges } from '../../playlists/lasting/lasting-changes';
import { analytics } from '../../services/analytics';
import { SETS_PER_PAGE } from '../ai-agents-api';
import { DeleteSetDialog } from '../delete-set-dialog';
import type { GeneratedPlaylist } from '../discovery-records';
import { forgetSet, useStoredSets } from '../stored-sets';
import { GeneratedPlaylistSummaryCell } from './summary-cell';

/**
 * In milliseconds, a little longer than the 3000 that App gives its SnackbarProvider as the
 * default.
 */
const DELETED_NOTICE_MS = 3500;

/** The sets that earlier conversations have led to. */
export function PreviousRuns() {
  const text = useText();
  const query = useStoredSets();
  // The empty default lets the pager and the length checks run before the first answer. It does
  // not mean that the user has no sets, which is why the message for an empty list also asks for
  // isSuccess.
  const { data: sets = [], error, isPending, isFetchNextPageError, refetch, fetchNextPage } = query;
  // SETS_PER_PAGE is also the size with which useStoredSets requests each page. Use the same
  // constant in both places, so that a page on the screen and a page from the service stay equally
  // long.
  const pager = usePager(sets, SETS_PER_PAGE, query);
  // The set whose deletion is being confirmed. While it is undefined no dialog is mounted, so
  // closing means setting it back.
  const [doomed, setDoomed] = useState<GeneratedPlaylist>();
  const nameOf = useSetName();

  // The parts below are not exclusive. If a further page fails to load, the earlier ones stay in
  // data, so the failure stands above a table that still works. Its retry then asks for that
  // further page alone, while after any other failure the list is read again.
  return (
    <TitledCard title={text('ai.previous')}>
      {error && (
        <ReadFailure
          message={text('ai.previous.failed')}
          error={error}
          onRetry={() => (isFetchNextPageError ? fetchNextPage() : refetch())}
        />
      )}
      {isPending && <CircularProgress sx={{ marginInline: 'auto', marginBlock: 3 }} />}
      {query.isSuccess && sets.length === 0 && (
        <PageMessage
          icon={<QueueMusicRounded />}
          title={text('ai.previous.none')}
          explanation={text('ai.previous.none-hint')}
        />
      )}
      {sets.length > 0 && (
        <>
          <SetTable sets={pager.items} onDelete={setDoomed} />
          {(pager.pageCount > 1 || pager.isLoadingMore) && <PagerBar pager={pager} />}
        </>
      )}
      {doomed && (
        <DeleteSetDialog
          id={doomed.id}
          name={nameOf(doomed) || text('ai.untitled')}
          title="ai.delete.title"
          onClose={() => setDoomed(undefined)}
          onDeleted={() => {
            // Nothing is deleted in this handler: it follows a deletion that the dialog reports as
            // done. The constant doomed keeps its value for the whole call, so the notice can
            // still name the set after setDoomed(undefined).
            const { id, track_count, status } = doomed;
            analytics.logEvent('ai_agents_deleted', { playlist_id: id, track_count, status });
            // Also empties the conversation store if this set is the active one there. Otherwise
            // useSet would go on showing it from the store without asking the service.
            forgetSet(id);
            setDoomed(undefined);
            const notice = text('ai.deleted', { name: nameOf(doomed) || text('ai.deleted.set') });
            showNotice(notice, 'success', { autoHideDuration: DELETED_NOTICE_MS });
          }}
        />
      )}
    </TitledCard>
  );
}

/** A set goes by the name that the user gave it, and else by the service's. */
function useSetName(): (set: GeneratedPlaylist) => string | null | undefined {
  // Subscribes to the whole store of changes, so a new name given elsewhere renders the callers
  // again.
  const changes = useLastingChanges();
  // An empty name of the user's still wins over the service's, because ?? gives way to null and
  // undefined alone. Callers therefore add their own fallback with ||, which catches the empty
  // name too.
  return ({ id, name }) => changes[changesKey(id)]?.name ?? name;
}

interface SetTableProps {
  sets: readonly GeneratedPlaylist[];
  /**
   * A request, not a deletion: the table leaves its rows as they are until it gets other sets.
   */
  onDelete: (set: GeneratedPlaylist) => void;
}

/**
 * A row can be clicked as a whole, yet it also holds a real link, which the keyboard can reach and
 * which can be opened in a new tab. Both lead to the same address, so the link stops its click
 * from reaching the row, which would navigate a second time.
 */
function SetTable({ sets, onDelete }: SetTableProps) {
  const text = useText();
  const nameOf = useSetName();
  const navigate = useNavigate();
  return (
    <TableContainer>
      <Table size="small" aria-label={text('ai.previous')}>
        {/* Written as the heads of the application's other tables. */}
        <TableHead sx={{ '& th': { textTransform: 'none' } }}>
          <TableRow>
            <TableCell>{text('ai.column.name')}</TableCell>
            <TableCell align="right">{text('ai.column.tracks')}</TableCell>
            <TableCell>{text('ai.column.created')}</TableCell>
            <TableCell>{text('ai.column.summary')}</TableCell>
            <TableCell component="td" />
          </TableRow>
        </TableHead>
        <TableBody>
          {sets.map((set) => {
            // Encoded so that the id stays one segment of the path: "a/b" becomes "a%2Fb" and
            // still matches a route with a single parameter.
            const address = `/ai-agents/${encodeURIComponent(set.id)}`;
            const name = nameOf(set) || text('ai.untitled');
            return (
              <TableRow key={set.id} hover onClick={() => void navigate(address)} sx={{ cursor: 'pointer' }}>
                {/* Without a width of its own it takes what the others leave, and cuts off the rest. */}
                <TableCell sx={{ width: '35%', minWidth: 160, maxWidth: 0 }}>
                  <MuiLink
                    component={Link}
                    to={address}
                    noWrap
                    title={name}
                    color="inherit"
                    underline="none"
                    onClick={(event) => event.stopPropagation()}
                    sx={{ display: 'block', fontWeight: 'bold' }}
                  >
                    {name}
                  </MuiLink>
                  <Typography variant="caption" component="div" noWrap sx={{ color: 'text.secondary' }}>
                    {set.prompt}
                  </Typography>
                </TableCell>
                <TableCell align="right">{set.track_count}</TableCell>
                <TableCell sx={{ whiteSpace: 'nowrap' }}>{formatDay(set.created_at)}</TableCell>
                <TableCell>
                  <GeneratedPlaylistSummaryCell summary={set.summary} />
                </TableCell>
                <TableCell align="right" sx={{ whiteSpace: 'nowrap' }}>
                  <Tooltip title={text('ai.delete-set')}>
                    <IconButton
                      size="small"
                      aria-label={text('ai.delete-set')}
                      onClick={(event) => {
                        // Without this the click would go on to the row and open the set that the
                        // user wants to delete.
                        event.stopPropagation();
                        onDelete(set);
                      }}
                    >
                      <DeleteOutlined fontSize="inherit" />
                    </IconButton>
                  </Tooltip>
                  <ChevronRightRounded sx={{ verticalAlign: 'middle', color: 'text.secondary' }} />
                </TableCell>
              </TableRow>
            );
          })}
        </TableBody>
      </Table>
    </TableContainer>
  );
}

/** The year only where it is not this one. */
function formatDay(value: string | null | undefined): string {
  // A missing value becomes '', which makes an invalid date and so ends as a dash. A bare null
  // would count as 0 and show a day around the start of 1970.
  const date = new Date(value ?? '');
  if (Number.isNaN(date.getTime())) return '—';
  // Both years are taken in the user's own time zone, as is the day shown, so the two agree around
  // New Year.
  const isThisYear = date.getFullYear() === new Date().getFullYear();
  return date.toLocaleDateString(dateLocale(), {
    month: 'short',
    day: 'numeric',
    ...(!isThisYear && { year: 'numeric' }),
  });
}
