/*
 * Reads the event named in the address and shows it as a playlist screen with a header, a filter
 * by timeline part, notes and guest requests. Event chooses between placeholder, failure and
 * content. EventPlaylist turns the event into tracks with buildEventTracks and hands them to
 * useLastingPlaylist, whose result is what the screen shows. Choosing a part changes the shown ids
 * and the notes, but not the playlist itself.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { Link, useParams } from 'react-router';
import { ListMessage } from '../../kit/answers/list-message';
import { Placeholder } from '../../kit/answers/placeholder';
import { ReadFailure } from '../../kit/answers/read-failure';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { RestoreRemovedButton } from '../../playlists/lasting/restore-removed-button';
import { useLastingPlaylist } from '../../playlists/lasting/use-lasting-playlist';
import type { UniversalPlaylist, UniversalPlaylistTrack } from '../../playlists/playlist';
import { PlaylistScreen } from '../../playlists/screen/playlist-screen';
import type { BrivoraEventDetail, BrivoraTimelineItem } from '../brivora-records';
import { eventDisplayName, wordChip } from '../event-texts';
import { NeedsEventsService } from '../needs-events-service';
import { useBrivoraEventDetail } from '../use-brivora';
import { EventHeader } from './event-header';
import { EventTrackDetails } from './event-track-details';
import { buildEventTracks } from './event-tracks';
import { GuestRequests } from './guest-requests';
import { ALL_MUSIC, TimelineFilterChips } from './timeline-filter';

/** One event: its people, its parts, and its songs as a playlist. */
export default function BrivoraEventDetailPage() {
  const { eventId = '' } = useParams();
  // The key mounts a new Event for each id. Without it, a part chosen in one event would still be
  // the chosen one after moving to another.
  return (
    <NeedsEventsService>
      <Event key={eventId} eventId={eventId} />
    </NeedsEventsService>
  );
}

/**
 * An event that was read once stays on screen when a later read fails, with the failure above its
 * header. With no event at hand there is either the placeholder or the failure with a button back
 * to the list.
 */
function Event({ eventId }: { eventId: string }) {
  const text = useText();
  const { data: event, error, isFetching, refetch } = useBrivoraEventDetail(eventId);
  // Null while there is no error, which lets the ?? further down fall through to the placeholder.
  const failure = error && <ReadFailure message={text('event.failed')} error={error} onRetry={refetch} />;
  if (event) {
    return (
      <EventPlaylist event={event} isRefreshing={isFetching} onRefresh={() => void refetch()}>
        {failure}
      </EventPlaylist>
    );
  }
  return (
    <>
      <PageHeader />
      {failure ?? <Placeholder height={400} />}
      {failure && (
        <Button variant="outlined" component={Link} to="/brivora-events" sx={{ alignSelf: 'start' }}>
          {text('event.back')}
        </Button>
      )}
    </>
  );
}

interface EventPlaylistProps {
  event: BrivoraEventDetail;
  isRefreshing: boolean;
  onRefresh: () => void;
  /** Stands below the head of the page. */
  children: ReactNode;
}

function EventPlaylist({ event, isRefreshing, onRefresh, children }: EventPlaylistProps) {
  const text = useText();
  // The id of a timeline item, or ALL_MUSIC while no part is chosen.
  const [chosen, setChosen] = useState(ALL_MUSIC);
  // Kept until the event changes, because the source, the shown ids and the expansion callback
  // below depend on these objects and would otherwise be made anew at each render.
  const { tracks, trackMetadata, timelineTrackIds } = useMemo(() => buildEventTracks(event), [event]);
  // A name of nothing but spaces counts as missing and becomes the text for untitled.
  const name = event.eventName?.trim() || text('untitled');
  // The id comes from the event alone, so an event with the id 7 stays 'brivora-event-7' when it
  // is renamed or its songs change.
  const source = useMemo(
    (): UniversalPlaylist => ({ id: `brivora-event-${event.id}`, name, tracks }),
    [event.id, name, tracks],
  );
  const playlist = useLastingPlaylist(source);

  // toSorted makes a copy, which matters because the event belongs to the query cache and must not
  // be reordered in place. Items without an order count as 0, and equal ones keep the order in
  // which they came.
  const items = useMemo(
    () => (event.timeline?.items ?? []).toSorted((one, other) => (one.order ?? 0) - (other.order ?? 0)),
    [event],
  );
  // Not found for ALL_MUSIC, nor for a part that a refresh has taken away. Everything below asks
  // for the item and not for the chosen id, so the page then goes back to all music.
  const item = items.find(({ id }) => id === chosen);
  // Undefined stands for no filter. A part without tracks is different: new Set(undefined) is an
  // empty set.
  const shownIds = useMemo(() => (item ? new Set(timelineTrackIds.get(item.id)) : undefined), [item, timelineTrackIds]);
  const sections = items.map((one) => ({
    id: one.id,
    name: eventDisplayName(one, text),
    trackIds: timelineTrackIds.get(one.id) ?? [],
  }));
  const expansionContent = useCallback(
    (track: UniversalPlaylistTrack) => <EventTrackDetails track={track} meta={trackMetadata.get(track.id)} />,
    [trackMetadata],
  );
  // Has to stay below the hooks, which React needs in the same order at every render.
  if (!playlist) return null;

  const title = text('event.title', { name });
  // A chosen part shows its own notes or none. The notes of the whole event appear only with all
  // music.
  const notes = item ? item.musicNotes : event.musicPlan?.notes;
  const guestRequests = event.musicPlan?.guestRequests ?? [];
  return (
    <>
      <PlaylistScreen
        playlist={playlist}
        provider="brivora"
        title={title}
        breadcrumbs={[
          { titleKey: 'brivora-events', path: '/brivora-events' },
          { title, path: `/brivora-events/${encodeURIComponent(event.id)}` },
        ]}
        chip={event.eventType ? wordChip(event.eventType, text) : undefined}
        firstActions={
          <Button variant="outlined" loading={isRefreshing} loadingPosition="start" onClick={onRefresh}>
            {text(isRefreshing ? 'events.refreshing' : 'events.refresh')}
          </Button>
        }
        tools={<RestoreRemovedButton source={source} />}
        shownIds={shownIds}
        expansionContent={expansionContent}
        timelineSections={sections}
        emptyContent={tracks.length === 0 && <ListMessage>{text('event.no-music')}</ListMessage>}
      >
        {children}
        <EventHeader event={event} />
        {items.length > 0 && (
          <TimelineFilterChips
            items={items}
            timelineTrackIds={timelineTrackIds}
            total={tracks.length}
            value={item ? chosen : ALL_MUSIC}
            onChange={setChosen}
          />
        )}
        {item && <PartOfEvent item={item} />}
        {notes && <Notes>{notes}</Notes>}
      </PlaylistScreen>
      {guestRequests.length > 0 && <GuestRequests requests={guestRequests} />}
    </>
  );
}

/** Some clients write pages. The songs stay in sight all the same. */
const Notes = ({ children }: { children: string }) => (
  <Typography
    tabIndex={0}
    sx={{
      flexShrink: 0,
      maxHeight: 120,
      overflowY: 'auto',
      marginBottom: 1.5,
      whiteSpace: 'pre-line',
      overflowWrap: 'anywhere',
    }}
  >
    {children}
  </Typography>
);

/**
 * Heads the songs of a chosen part with its name, energy and target length. A description that
 * merely repeats the name is left out.
 */
function PartOfEvent({ item }: { item: BrivoraTimelineItem }) {
  const text = useText();
  const name = eventDisplayName(item, text);
  const description = item.description?.trim();
  // A target that is missing, zero or negative gets no chip. The condition ends in null because
  // React would draw a bare 0 as text.
  const { energyLevel, targetDuration } = item;
  return (
    <Box sx={{ flexShrink: 0, marginBottom: 1.5 }}>
      <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 1 }}>
        <Typography variant="h5" component="h2">
          {name}
        </Typography>
        {energyLevel && <Chip size="small" label={text('event.energy', { level: energyLevel })} />}
        {targetDuration && targetDuration > 0 ? (
          <Chip size="small" label={text('event.target', { minutes: targetDuration })} />
        ) : null}
      </Stack>
      {description && description !== name && (
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {description}
        </Typography>
      )}
    </Box>
  );
}
