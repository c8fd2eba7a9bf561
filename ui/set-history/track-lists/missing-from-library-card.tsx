/*
 * Shows played files that the library has no name for, in a paged table that can be sorted. The
 * card fetches the list and chooses between a message for an empty one and the table, while the
 * inner component cuts the list into pages and lays out the columns. The query travels along with
 * the tracks, because the pager takes it as the source of further ones.
 */
import { useMemo } from 'react';
import type { MissingTrackRow } from '../../../common/played-tracks';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { PagerBar, usePager } from '../../kit/fields/pager';
import { BaseTable } from '../../kit/table/base-table';
import type { TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { useText } from '../../locales/use-text';
import { useMissingTracks } from '../set-history-queries';
import { absence } from '../time/relative-age';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatDayHeading } from '../time/zone-time';
import { TABLE_HEIGHT } from './set-history-track-table';

/**
 * At 10 to a page, 50 tracks make five pages.
 */
const FETCHED = 50;
const SHOWN = 10;

/** Played files that the library cannot name. */
export function MissingFromLibraryCard() {
  const text = useText();
  const query = useMissingTracks(FETCHED);
  return (
    <TitledCard title={text('not-in-library')} help={text('not-in-library.help')}>
      <Answer query={query} placeholder={TABLE_HEIGHT}>
        {(tracks) =>
          tracks.length > 0 ? (
            <MissingTracks tracks={tracks} source={query} />
          ) : (
            <ListMessage>{text('not-in-library.none')}</ListMessage>
          )
        }
      </Answer>
    </TitledCard>
  );
}

interface MissingTracksProps {
  tracks: MissingTrackRow[];
  source: ReturnType<typeof useMissingTracks>;
}

/**
 * This is a component of its own because the tracks are known only inside Answer's render
 * function, which is no place to call hooks.
 */
function MissingTracks({ tracks, source }: MissingTracksProps) {
  const text = useText();
  const homeZone = useHomeTimeZone();
  const pager = usePager(tracks, SHOWN, source);
  // The original path serves as the row's id, so it has to differ from row to row.
  const rows = pager.items.map((track) => ({ ...track, id: track.originalFilePath }));
  const columns = useMemo(
    (): TableColumn<MissingTrackRow & { id: string }>[] => [
      {
        id: 'name',
        header: text('not-in-library.name'),
        size: 360,
        value: ({ displayName }) => displayName,
        cell: ({ displayName, originalFilePath }) => <span title={originalFilePath}>{displayName}</span>,
      },
      {
        id: 'last',
        header: text('last-played'),
        size: 100,
        sort: compareNumeric,
        // Milliseconds give compareNumeric a plain number, and a track without a date yields
        // undefined.
        value: ({ lastPlayedAt }) => lastPlayedAt?.getTime(),
        cell: ({ lastPlayedAt }) => text(...absence(lastPlayedAt)),
      },
      {
        id: 'first',
        header: text('not-in-library.first'),
        size: 245,
        sort: compareNumeric,
        value: ({ firstPlayedAt }) => firstPlayedAt?.getTime(),
        // The day depends on the zone: 23:30 UTC on 5 March is already 6 March one hour further
        // east. That is why the home zone is also among the memo's dependencies.
        cell: ({ firstPlayedAt }) => (firstPlayedAt ? formatDayHeading(firstPlayedAt, homeZone) : '—'),
      },
      {
        id: 'plays',
        header: text('plays'),
        size: 80,
        sort: compareNumeric,
        value: ({ plays }) => plays,
        cell: ({ plays }) => <strong>{text('count', { count: plays })}</strong>,
      },
    ],
    [text, homeZone],
  );
  return (
    <>
      <BaseTable id="set-history-missing-tracks" data={rows} columns={columns} />
      <PagerBar pager={pager} />
    </>
  );
}
