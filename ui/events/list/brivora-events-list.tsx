/*
 * Shows the user's Brivora events one page at a time. The outer component owns the page number,
 * fetches that page and reports a lost connection to its parent. The inner one gets the loaded
 * answer and owns search and filter, which therefore work on the events of this page only. Hidden
 * ids come from a store in the browser, so hiding an event changes the list without asking the
 * service.
 */
import Pagination from '@mui/material/Pagination';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import { useEffect, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { SearchField } from '../../kit/fields/search-field';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import type { BrivoraEventsResponse } from '../brivora-records';
import { isBrivoraConnectionLost } from '../brivora-resource';
import { useBrivoraEvents } from '../use-brivora';
import { useBrivoraStore } from './brivora-store';
import { eventTableColumns } from './event-columns';
import { type EventFilter, filterEvents } from './event-filter';
import { EventRowMenu } from './event-row-menu';
import { EventStatsRow } from './event-stats-row';

/**
 * Sent as per_page. The number of pages comes back in the answer's meta, so the pagination follows
 * it.
 */
const EVENTS_A_PAGE = 25;

interface BrivoraEventsListProps {
  /** The service does not take the account any more. Most often this list is gone once it has been told. */
  onConnectionLost: () => Promise<void>;
}

/** The user's events, a page at a time. */
export function BrivoraEventsList({ onConnectionLost }: BrivoraEventsListProps) {
  const text = useText();
  const [page, setPage] = useState(1);
  const events = useBrivoraEvents({ page, per_page: EVENTS_A_PAGE });
  const { error, isFetching } = events;
  // Waits until fetching has stopped, so an error that a running retry may still clear does not
  // count as a loss.
  const isLost = error !== null && !isFetching && isBrivoraConnectionLost(error);
  // Turns true once the parent's promise has resolved. If the list is still there by then, it
  // shows the failure instead of staying blank.
  const [isTold, setTold] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once each time that it is lost.
  useEffect(() => {
    // The effect depends on isLost alone. With onConnectionLost among its dependencies, a parent
    // that passes a new function at each render would be told again and again.
    if (isLost) void onConnectionLost().then(() => setTold(true));
  }, [isLost]);

  // Nothing is drawn while the parent deals with the loss, which avoids a flash of the error just
  // before the list goes away.
  if (isLost && !isTold) return null;
  return (
    <Answer query={events} failure={text('events.list-failed')} placeholder={400}>
      {(answer) =>
        answer.data.length === 0 ? (
          <ListMessage>📭 {text('events.none')}</ListMessage>
        ) : (
          <EventsOfPage answer={answer} isLoading={events.isPlaceholderData} onPageChange={setPage} />
        )
      }
    </Answer>
  );
}

interface EventsOfPageProps {
  /**
   * The rows and the meta belong to the same answer, so the page marked in the pagination is the
   * one whose rows are shown, even while another loads.
   */
  answer: BrivoraEventsResponse;
  /** The next page is on its way. */
  isLoading: boolean;
  /**
   * Goes up to the component that fetches. Calling it changes the query, and new rows come back
   * through answer.
   */
  onPageChange: (page: number) => void;
}

function EventsOfPage({ answer: { data, meta }, isLoading, onPageChange }: EventsOfPageProps) {
  const text = useText();
  const navigate = useNavigate();
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<EventFilter>('all');
  // The filter to return to when the hidden events are closed again.
  const [filterBefore, setFilterBefore] = useState<EventFilter>('all');
  const hiddenIds = useBrivoraStore(({ hiddenEventIds }) => hiddenEventIds);
  // Memoized so that typing in the search field does not hand the table a new array with each
  // letter. The search itself is left to the table.
  const shown = useMemo(() => filterEvents(data, filter, hiddenIds), [data, filter, hiddenIds]);
  const columns = useMemo(() => eventTableColumns(text), [text]);
  // Counts the hidden events among those loaded, not all ids in the store: with three hidden ids
  // of which one is on this page, the chip says 1. At 0 the chip is not shown.
  const hiddenCount = data.filter(({ id }) => hiddenIds.includes(id)).length;

  const toggleHidden = () => {
    // Remembered only on the way in. Stored on the way out as well, it would become 'hidden', and
    // the next return would lead back to the hidden events.
    if (filter !== 'hidden') setFilterBefore(filter);
    // Reads filter and filterBefore as they were at this render, so the call above does not affect
    // it.
    setFilter(filter === 'hidden' ? filterBefore : 'hidden');
  };
  return (
    <>
      <EventStatsRow events={data} total={meta.total} filter={filter} onChange={setFilter} />
      <Stack direction="row" sx={{ flexShrink: 0, alignItems: 'center', gap: 2, marginBottom: 1.5 }}>
        <SearchField
          label={text('events.search')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onClear={() => setSearch('')}
        />
        {hiddenCount > 0 && (
          <ChoiceChip
            size="medium"
            label={text('events.hidden', { count: hiddenCount })}
            isOn={filter === 'hidden'}
            onClick={toggleHidden}
            sx={{ marginInlineStart: 'auto' }}
          />
        )}
      </Stack>
      <Cells>
        <BaseTable
          id="brivora-events"
          data={shown}
          columns={columns}
          searchQuery={search}
          emptyStateMessage={text('events.none-match')}
          fixedRowHeight={false}
          onRowClick={({ id }) => void navigate(`/brivora-events/${encodeURIComponent(id)}`)}
          actionsMenu={({ selectedRow, menuAnchorEl, setMenuAnchorEl }) => (
            <EventRowMenu event={selectedRow} anchorEl={menuAnchorEl} onClose={() => setMenuAnchorEl(null)} />
          )}
        />
      </Cells>
      {meta.totalPages > 1 && (
        <Pagination
          count={meta.totalPages}
          page={meta.page}
          disabled={isLoading}
          onChange={(_event, page) => onPageChange(page)}
          sx={{ flexShrink: 0, alignSelf: 'center', marginBottom: 2 }}
        />
      )}
    </>
  );
}

/** The look of this table's own cells. */
const Cells = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 auto',
  minHeight: 0,
  '& tbody td': { paddingBlock: 6 },
  '& td .past': { opacity: 0.6 },
  '& .contact': { display: 'flex', alignItems: 'center', gap: 12 },
  '& .contact > :last-child': { minWidth: 0 },
});
