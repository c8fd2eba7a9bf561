import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { ListMessage } from '../../kit/answers/list-message';
import { Placeholder } from '../../kit/answers/placeholder';
import { type PagedSource, PagerBar, usePager } from '../../kit/fields/pager';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { useTrackMeta } from '../set-history-queries';
import { type ListedTrack, type TrackRow, trackColumns } from './track-columns';
import { trackHistoryAddress } from './track-links';

const PAGE_SIZE = 10;
const ROW_HEIGHT = 36;
/** The height of a full page, with all that belongs to it. */
export const TABLE_HEIGHT = 440;

interface SetHistoryTrackTableProps {
  /** The table keeps its columns under this id. */
  id: string;
  tracks: ListedTrack[];
  metricHeader: string;
  metricWidth?: number;
  emptyMessage: string;
  /** Where more of the list comes from. */
  source?: PagedSource;
}

/** A list of tracks in pages. What it shows of them beside its figure is fetched for each page at once. */
export function SetHistoryTrackTable(props: SetHistoryTrackTableProps) {
  const { id, tracks, metricHeader, metricWidth = 100, emptyMessage, source } = props;
  const text = useText();
  const navigate = useNavigate();
  const pager = usePager(tracks, PAGE_SIZE, source);
  const { data: metas } = useTrackMeta(pager.items.map(({ trackId }) => trackId));
  const rows = pager.items.map((track): TrackRow => ({ ...track, id: track.trackId, meta: metas?.get(track.trackId) }));

  const isRanked = tracks.some(({ rank }) => rank !== undefined);
  const hasRotation = tracks.some(({ rotationStatus }) => rotationStatus !== undefined);
  const columns = useMemo(
    () => trackColumns(text, { metricHeader, metricWidth, isRanked, hasRotation }),
    [text, metricHeader, metricWidth, isRanked, hasRotation],
  );

  if (tracks.length === 0) return <ListMessage>{emptyMessage}</ListMessage>;
  return (
    <>
      {rows.length > 0 ? (
        <BaseTable
          id={id}
          data={rows}
          columns={columns}
          fixedRowHeight={ROW_HEIGHT}
          onRowClick={({ trackId }) => void navigate(trackHistoryAddress(trackId))}
        />
      ) : (
        <Placeholder height={PAGE_SIZE * ROW_HEIGHT} />
      )}
      <PagerBar pager={pager} />
    </>
  );
}
