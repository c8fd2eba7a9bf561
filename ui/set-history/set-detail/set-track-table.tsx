/*
 * Lists the plays of a set in a table, with a switch for showing loaded tracks as well. The
 * entries come from the parent, while the track data is asked for separately and joined on by
 * track id. Rows can therefore appear before their track data does.
 */
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import type { SetTrackEntry } from '../../../common/set-history';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { useTrackMeta } from '../set-history-queries';
import { trackHistoryAddress } from '../track-lists/track-links';
import { listPlays } from './listed-plays';
import { playColumns } from './play-columns';

interface SetTrackTableProps {
  trackList: SetTrackEntry[];
  zone: string;
}

export function SetTrackTable({ trackList, zone }: SetTrackTableProps) {
  const text = useText();
  const navigate = useNavigate();
  const [areLoadedShown, showLoaded] = useState(false);
  // Entries without a track id add nothing to the question: ids 5, null, 7 become 5, 7. The whole
  // list is used whatever the switch says, so flipping it asks nothing new.
  const { data: metas } = useTrackMeta(trackList.flatMap(({ trackId }) => trackId ?? []));
  // Until the answer is there, each play has an undefined meta. NaN stands in for a null track id
  // because the map wants a number, and it finds no row. The memo keeps the array the same between
  // renders.
  const plays = useMemo(
    () =>
      listPlays(trackList, areLoadedShown).map((play) => ({ ...play, meta: metas?.get(play.trackId ?? Number.NaN) })),
    [trackList, areLoadedShown, metas],
  );
  const columns = useMemo(() => playColumns(text, zone), [text, zone]);
  // A row that contains an element marked data-loaded is dimmed. Clicking a row opens the history
  // of its track, and does nothing where the track id is null.
  return (
    <TitledCard
      title={text('set.track-by-track')}
      sx={{ '& tr:has([data-loaded])': { opacity: 0.45 } }}
      action={
        <FormControlLabel
          control={<Switch size="small" checked={areLoadedShown} onChange={(_event, on) => showLoaded(on)} />}
          label={text('set.show-loaded')}
          slotProps={{ typography: { variant: 'body2' } }}
          sx={{ gap: 1, marginInline: 0 }}
        />
      }
    >
      {plays.length > 0 ? (
        <BaseTable
          id="set-history-set-detail-tracks"
          data={plays}
          columns={columns}
          fixedRowHeight={false}
          onRowClick={({ trackId }) => trackId !== null && void navigate(trackHistoryAddress(trackId))}
        />
      ) : (
        <ListMessage>{text('set.no-plays')}</ListMessage>
      )}
    </TitledCard>
  );
}
