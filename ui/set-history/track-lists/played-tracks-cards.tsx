/*
 * Draws the cards for top tracks, first plays, and the openers and closers of sets. Each maps the
 * tracks of its query to rows with a number to sort by and a text to show, then leaves paging and
 * the other columns to the shared table. Top tracks and first plays also hand over their query as
 * the source of further pages, which openers and closers do not.
 */
import NewReleasesOutlined from '@mui/icons-material/NewReleasesOutlined';
import Tooltip from '@mui/material/Tooltip';
import { Answer } from '../../kit/answers/answer';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { useCommonOpenersClosers, useFirstTimePlays, useTopTracks } from '../set-history-queries';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatDayHeading } from '../time/zone-time';
import { SetHistoryTrackTable, TABLE_HEIGHT } from './set-history-track-table';

/**
 * The table has pages of 10 as well, so a fetch of this length fills one page.
 */
const LENGTH = 10;

export function TopTracksCard() {
  const text = useText();
  const query = useTopTracks(LENGTH);
  return (
    <TitledCard title={text('top-tracks')} help={text('top-tracks.help')}>
      <Answer query={query} placeholder={TABLE_HEIGHT}>
        {(tracks) => (
          <SetHistoryTrackTable
            id="set-history-top-tracks"
            tracks={tracks.map((track) => ({
              ...track,
              metricValue: track.plays,
              metricText: text('count', { count: track.plays }),
            }))}
            metricHeader={text('plays')}
            emptyMessage={text('top-tracks.none')}
            source={query}
          />
        )}
      </Answer>
    </TitledCard>
  );
}

/**
 * The figure here is a date. Its milliseconds order the rows by time, whatever the wording of the
 * shown day, and the text needs 245 pixels where the table would give 100.
 */
export function FirstTimePlaysCard() {
  const text = useText();
  const homeZone = useHomeTimeZone();
  const query = useFirstTimePlays(LENGTH);
  return (
    <TitledCard
      title={text('first-plays')}
      help={text('first-plays.help')}
      action={
        <Tooltip title={text('first-plays.new')}>
          <NewReleasesOutlined color="primary" />
        </Tooltip>
      }
    >
      <Answer query={query} placeholder={TABLE_HEIGHT}>
        {(tracks) => (
          <SetHistoryTrackTable
            id="set-history-first-time-plays"
            tracks={tracks.map((track) => ({
              ...track,
              metricValue: track.firstPlayedAt.getTime(),
              metricText: formatDayHeading(track.firstPlayedAt, homeZone),
            }))}
            metricHeader={text('first-plays.date')}
            metricWidth={245}
            emptyMessage={text('first-plays.none')}
            source={query}
          />
        )}
      </Answer>
    </TitledCard>
  );
}

export function OpenersAndClosers() {
  const { openers, closers } = useCommonOpenersClosers(LENGTH);
  return (
    <>
      <OpenerCloserCard kind="openers" query={openers} />
      <OpenerCloserCard kind="closers" query={closers} />
    </>
  );
}

interface OpenerCloserCardProps {
  /**
   * The kind is built into text keys and the table's id: 'openers' leads to openers.help,
   * openers.count, openers.none and set-history-openers. A new kind needs all of these texts.
   */
  kind: 'openers' | 'closers';
  query: ReturnType<typeof useCommonOpenersClosers>['openers'];
}

/**
 * The rank is the place in the answer counted from 1, so the order of the query decides it, and
 * its presence makes the table add the # column. The share is rounded to a whole percent: 12.5
 * reads as 13.
 */
function OpenerCloserCard({ kind, query }: OpenerCloserCardProps) {
  const text = useText();
  return (
    <TitledCard title={text(kind)} help={text(`${kind}.help`)}>
      <Answer query={query} placeholder={TABLE_HEIGHT}>
        {(tracks) => (
          <SetHistoryTrackTable
            id={`set-history-${kind}`}
            tracks={tracks.map((track, place) => ({
              ...track,
              rank: place + 1,
              metricValue: track.count,
              metricText: text('share-of-sets', { count: track.count, percent: Math.round(track.percentOfSets) }),
            }))}
            metricHeader={text(`${kind}.count`)}
            emptyMessage={text(`${kind}.none`)}
          />
        )}
      </Answer>
    </TitledCard>
  );
}
