/*
 * Shows the forgotten tracks and lets the DJ snooze or dismiss them; a click on a row leads to the
 * history of the track. One query feeds both the table and the button that loads more. A snooze is
 * sent at once, while a dismissal first waits in the state until the dialog is confirmed. Both end
 * in the same mutation, which tells of a failure in a notice.
 */
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useCallback, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import type { ForgottenStatePatch, ForgottenTrackRow } from '../../../common/played-tracks';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { showNotice } from '../../kit/notice';
import { PageHeader } from '../../kit/page/page-header';
import { BaseTable } from '../../kit/table/base-table';
import { TableCard } from '../../kit/table/table-card';
import { useText } from '../../locales/use-text';
import { LoadMoreButton } from '../load-more-button';
import { useUpdateForgottenState } from '../set-history-changes';
import { useForgottenTracks } from '../set-history-queries';
import { trackHistoryAddress } from '../track-lists/track-links';
import { forgottenColumns } from './forgotten-columns';

const FETCHED = 50;
const SNOOZE_DAYS = 30;

/** Tracks that the DJ used to play, to be played again, or to be left alone for a while or for good. */
export default function ForgottenSongsPage() {
  const text = useText();
  const query = useForgottenTracks(FETCHED);
  return (
    <>
      <PageHeader description={text('forgotten.description')} />
      <Tooltip arrow title={text('forgotten.help')}>
        <Typography sx={{ alignSelf: 'start', marginBottom: 2, color: 'text.secondary', cursor: 'help' }}>
          {text('forgotten.explanation')}
        </Typography>
      </Tooltip>
      <Answer query={query} placeholder={400}>
        {(tracks) => (
          <TableCard>
            {tracks.length > 0 ? (
              <ForgottenTracks tracks={tracks} />
            ) : (
              <ListMessage>{text('forgotten.none')}</ListMessage>
            )}
          </TableCard>
        )}
      </Answer>
      <LoadMoreButton source={query} />
    </>
  );
}

function ForgottenTracks({ tracks }: { tracks: ForgottenTrackRow[] }) {
  const text = useText();
  const navigate = useNavigate();
  // The track whose dismissal awaits confirmation; undefined keeps the dialog closed. It is
  // compared with undefined, so that an id of 0 would count as a track.
  const [toDismiss, setToDismiss] = useState<number>();
  const { mutate } = useUpdateForgottenState().update;
  // Kept stable because the columns depend on it; a new function on each render would rebuild them
  // each time. Nothing is changed in the list here, only the patch is sent.
  const change = useCallback(
    (trackId: number, patch: ForgottenStatePatch) =>
      mutate({ trackId, patch }, { onError: () => showNotice(text('forgotten.not-changed'), 'error') }),
    [mutate, text],
  );
  // Adds the id that the table's rows need. The memo keeps the rows the same when only the dialog
  // opens or closes.
  const rows = useMemo(() => tracks.map((track) => ({ ...track, id: track.trackId })), [tracks]);
  const columns = useMemo(
    () =>
      forgottenColumns(text, {
        // The date is worked out at the click, not when the columns are built, so a page left open
        // for days still snoozes for the full time.
        onSnooze: (trackId) => change(trackId, { snoozedUntil: daysFromNow(SNOOZE_DAYS) }),
        onDismiss: setToDismiss,
      }),
    [text, change],
  );
  return (
    <>
      <BaseTable
        id="set-history-forgotten"
        data={rows}
        columns={columns}
        fixedRowHeight={false}
        onRowClick={({ trackId }) => void navigate(trackHistoryAddress(trackId))}
      />
      <ConfirmDialog
        open={toDismiss !== undefined}
        title={text('forgotten.dismiss.title')}
        content={text('forgotten.dismiss.explanation')}
        confirmLabel={text('forgotten.dismiss')}
        onClose={() => setToDismiss(undefined)}
        onConfirm={() => {
          // This only asks for a new render. In this closure toDismiss keeps its value, so the
          // next line still has the id.
          setToDismiss(undefined);
          if (toDismiss !== undefined) change(toDismiss, { dismissed: true });
        }}
      />
    </>
  );
}

/** At the same time of day. */
function daysFromNow(days: number): Date {
  // setDate counts calendar days and rolls over the end of a month: 20 January plus 30 is day 50,
  // which becomes 19 February. The local hour stays the same across a change of the clocks, which
  // adding 30 times 24 hours would not ensure.
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date;
}
