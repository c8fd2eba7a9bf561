import { messageOf } from '../../common/failures';
import { cloudAddress } from '../services/api';
import { itemsOf, readPages, readWholeList } from '../services/cloud-pages';
import type {
  BrivoraEvent,
  BrivoraEventDetail,
  BrivoraGuestRequest,
  BrivoraMusicPlan,
  BrivoraSong,
  BrivoraTimeline,
  BrivoraTimelineItem,
  PlannedSong,
  SongPlace,
} from './brivora-records';
import { brivoraErrorStatus, brivoraFetch, brivoraFetchOrNull } from './brivora-resource';

const SONGS_A_PAGE = 500;
const REQUESTS_A_PAGE = 100;

type PlanAnswer = Partial<Record<'id' | 'notes', string | null>> & { isApproved?: boolean };
type RequestsAnswer = Partial<Record<'requests' | 'data', BrivoraGuestRequest[] | { requests?: unknown }>>;

/** All that the service knows of an event. What it has no answer to, such as a timeline, the event does not have. */
export async function fetchBrivoraEventDetail(eventId: string): Promise<BrivoraEventDetail> {
  const [event, timeline, plan] = await Promise.all([
    brivoraFetch<BrivoraEvent>(cloudAddress(['events', eventId])),
    brivoraFetchOrNull<Partial<BrivoraTimeline>>(cloudAddress(['timelines', 'event', eventId])),
    brivoraFetchOrNull<PlanAnswer>(cloudAddress(['music', 'plans', eventId])),
  ]);
  const planId = plan?.id ? String(plan.id) : '';
  const [bucket, guestRequests] = planId
    ? await Promise.all([fetchBucket(planId), fetchGuestRequests(planId)])
    : [[], []];

  const items = listIn(timeline?.items);
  const songs = mergeSongs(bucket, items);
  return {
    ...event,
    eventContacts: listIn(event.eventContacts),
    timeline: timeline && {
      id: String(timeline.id ?? ''),
      name: timeline.name || null,
      description: timeline.description || null,
      items,
    },
    // Songs can have their places in the timeline before anybody makes a plan.
    musicPlan: plan || songs.length > 0 ? toMusicPlan(plan ?? {}, planId, songs, guestRequests) : null,
  };
}

function toMusicPlan(
  { isApproved, notes }: PlanAnswer,
  id: string,
  songs: PlannedSong[],
  guestRequests: BrivoraGuestRequest[],
): BrivoraMusicPlan {
  const bucketSongs = songs.filter(({ timelineItems }) => timelineItems.length === 0);
  return { id, isApproved: Boolean(isApproved), notes: notes || null, songs, bucketSongs, guestRequests };
}

const fetchBucket = (planId: string): Promise<BrivoraSong[]> =>
  readWholeList(async ({ offset }) => {
    const path = cloudAddress(['music', 'plans', planId, 'bucket'], { limit: SONGS_A_PAGE, offset });
    return { items: listIn((await brivoraFetchOrNull<{ songs?: BrivoraSong[] }>(path))?.songs) };
  });

/** An event can be shown without them: not everybody may read them. */
async function fetchGuestRequests(planId: string): Promise<BrivoraGuestRequest[]> {
  let requests: BrivoraGuestRequest[] = [];
  try {
    const pages = readPages(async ({ page }) => {
      const path = cloudAddress(['music', 'plans', planId, 'requests'], { page, per_page: REQUESTS_A_PAGE });
      return { items: requestsIn(await brivoraFetchOrNull<RequestsAnswer>(path)) };
    });
    for await (const received of pages) requests = itemsOf(received);
  } catch (error) {
    const status = brivoraErrorStatus(error);
    const told = status ? ` (status ${status})` : '';
    if (status !== 403) {
      console.warn(`[Brivora] guest-requests fetch failed for plan ${planId}${told}: ${messageOf(error)}`);
    }
  }
  return requests;
}

function requestsIn(answer: RequestsAnswer | null): BrivoraGuestRequest[] {
  const { requests, data } = answer ?? {};
  const below = data && 'requests' in data ? data.requests : undefined;
  return ([requests, data, below].find(Array.isArray) as BrivoraGuestRequest[] | undefined) ?? [];
}

/**
 * The songs of the bucket, and then those that only the timeline has. A song that both name is one, with all of its places.
 */
export function mergeSongs(bucket: readonly BrivoraSong[], timeline: readonly BrivoraTimelineItem[]): PlannedSong[] {
  const songs = new Map<string, PlannedSong>();
  for (const song of bucket) {
    if (song.id) songs.set(song.id, { ...song, timelineItems: [...listIn(song.timelineItems)] });
  }
  for (const item of timeline) {
    for (const { song, order } of listIn(item.songAssignments)) {
      if (!song?.id) continue;
      const place: SongPlace = { id: `${item.id}:${song.id}`, timelineItemId: item.id, order };
      const known = songs.get(song.id);
      if (!known) songs.set(song.id, { ...song, timelineItems: [place] });
      else if (!known.timelineItems.some(({ timelineItemId }) => timelineItemId === item.id)) {
        known.timelineItems.push(place);
      }
    }
  }
  return [...songs.values()];
}

const listIn = <Item>(list: Item[] | null | undefined): Item[] => (Array.isArray(list) ? list : []);
