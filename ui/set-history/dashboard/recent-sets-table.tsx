/*
 * Shows the recent sets as a paged table in which a click on a row opens that set. The answer of
 * the query reaches the inner table only when it holds sets; an empty one leads to a message. The
 * id of the set clicked last is kept in the store, so the table can open on the page that holds
 * it.
 */
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import type { SetSummary } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { PagerBar, usePager } from '../../kit/fields/pager';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { setAddress } from '../set-address';
import { useSetHistorySessions } from '../set-history-queries';
import { useSetHistoryUiStore } from '../set-history-store';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { setColumns } from './set-columns';

const PAGE_SIZE = 5;
const HEIGHT = 320;

export function RecentSetsTable() {
  const text = useText();
  // Needed only to word the empty list: under 'all' there are no sets whatever, under another
  // range there may be some outside it.
  const range = useSetHistoryUiStore((state) => state.range);
  return (
    <TitledCard title={text('recent-sets')}>
      <Answer query={useSetHistorySessions()} failure={text('recent-sets.failed')} placeholder={<Loading />}>
        {(sets) =>
          sets.length > 0 ? (
            <Sets sets={sets} />
          ) : (
            <ListMessage>{text(range === 'all' ? 'recent-sets.none-ever' : 'recent-sets.none')}</ListMessage>
          )
        }
      </Answer>
    </TitledCard>
  );
}

function Loading() {
  const text = useText();
  return (
    <div style={{ display: 'grid', minHeight: HEIGHT }}>
      <ListMessage>{text('recent-sets.loading')}</ListMessage>
    </div>
  );
}

function Sets({ sets }: { sets: SetSummary[] }) {
  const text = useText();
  const navigate = useNavigate();
  const homeZone = useHomeTimeZone();
  // Built again only when text or the zone changes. Other renders, such as a turn of the page,
  // hand the table the same array.
  const columns = useMemo(() => setColumns(text, homeZone), [text, homeZone]);
  const { lastViewedSetId, setLastViewedSetId } = useSetHistoryUiStore();
  // Who comes back from a set of years ago finds its neighbours.
  const lastViewed = sets.findIndex(({ setId }) => setId === lastViewedSetId);
  // This is the index of a row, not of a page: with five rows a page, index 12 belongs to the
  // third page. When the set is not in the list, findIndex gives -1, which becomes 0, the first
  // row.
  const pager = usePager(sets, PAGE_SIZE, undefined, Math.max(0, lastViewed));
  return (
    <>
      <BaseTable
        id="set-history-sessions-timeline"
        data={pager.items.map((set) => ({ ...set, id: set.setId }))}
        columns={columns}
        fixedRowHeight={false}
        onRowClick={({ setId }) => {
          // Stored before leaving, so that the next mount finds the row again.
          setLastViewedSetId(setId);
          void navigate(setAddress(setId));
        }}
      />
      {pager.pageCount > 1 && <PagerBar pager={pager} />}
    </>
  );
}
