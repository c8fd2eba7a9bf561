import type { BrivoraEvent, BrivoraSong, BrivoraTimelineItem } from '../ui/events/brivora-records';
import { type CloudRequest, Refused, type Routes } from './cloud/routes';
import { StandInCloud } from './stand-in-cloud';

/** A gig as the service keeps it. */
interface PlannedEvent {
  event: BrivoraEvent;
  timeline: BrivoraTimelineItem[];
  /** Songs without a place in the timeline. */
  bucket: BrivoraSong[];
  requests: { id: string; title: string; artist: string; guestName: string; status: string }[];
  notes?: string;
}

/** What a user types to connect their account without a browser. */
export const CONNECT_CODE = 'HARB-7K2M9Q';

/** The service where DJs plan their gigs with their clients. One user has an account there. */
export class EventsService {
  /** The user has let the cloud in. */
  isConnected = false;
  /** The cloud's token, as long as the service takes it. */
  #token = '';
  #server: StandInCloud | undefined;

  private constructor(readonly events: PlannedEvent[]) {}

  static async start(events: PlannedEvent[], port?: number): Promise<EventsService> {
    const service = new EventsService(events);
    service.#server = await StandInCloud.start([service.#routes()], port);
    return service;
  }

  get server(): StandInCloud {
    if (!this.#server) throw new Error('The service has not started yet.');
    return this.#server;
  }

  /** Where the application reads. */
  get address(): string {
    return `${this.server.url}/v1`;
  }

  /** Where the user signs in with their browser. To open it is enough. */
  get signInPage(): string {
    return `${this.server.url}/sign-in`;
  }

  newToken(): string {
    this.#token = `token-${crypto.randomUUID()}`;
    return this.#token;
  }

  /** The next request with the token that the cloud has is refused. */
  letTokenRunOut(): void {
    this.#token = '';
  }

  #routes(): Routes {
    const find = (request: CloudRequest): PlannedEvent => {
      this.#check(request);
      const found = this.events.find(({ event }) => event.id === request.params.id);
      if (!found) throw new Refused(404, { message: 'There is no such event.' });
      return found;
    };
    return {
      'GET /sign-in': () => {
        this.isConnected = true;
        return 'You can go back to Harbenlow now.';
      },
      'GET /v1/events': (request) => {
        this.#check(request);
        const [page, size] = ['page', 'per_page'].map((name) => Number(request.query.get(name)));
        const start = (Number(page) - 1) * Number(size);
        const total = this.events.length;
        const data = this.events.slice(start, start + Number(size)).map(({ event }) => event);
        return { data, meta: { total, page, totalPages: Math.ceil(total / Number(size)) } };
      },
      'GET /v1/events/:id': (request) => find(request).event,
      'GET /v1/timelines/event/:id': (request) => ({ id: 'timeline', items: find(request).timeline }),
      'GET /v1/music/plans/:id': (request) => ({ id: find(request).event.id, notes: find(request).notes }),
      'GET /v1/music/plans/:id/bucket': (request) => {
        const { query } = request;
        const start = Number(query.get('offset'));
        return { songs: find(request).bucket.slice(start, start + Number(query.get('limit'))) };
      },
      'GET /v1/music/plans/:id/requests': (request) => {
        const start = (Number(request.query.get('page')) - 1) * Number(request.query.get('per_page'));
        return { data: find(request).requests.slice(start, start + Number(request.query.get('per_page'))) };
      },
    };
  }

  #check({ token }: CloudRequest): void {
    if (!token || token !== this.#token) throw new Refused(401, { message: 'The token has run out.' });
  }
}

const HARBOUR: BrivoraSong = { id: 's1', artist: 'Blue Canal', title: 'Harbour', bpm: 96, key: 'Am', album: 'Tides' };
const FERRY: BrivoraSong = { id: 's2', artist: 'Mara Lind', title: 'Night Ferry' };
const RAIN: BrivoraSong = {
  id: 's3',
  artist: 'Odd Signal',
  title: 'Neon Rain',
  notes: 'Whenever it fits.',
  tags: ['Fun'],
};

/** What the wedding below asks for. */
export const WEDDING_SONGS = [HARBOUR, FERRY, RAIN];

/** A wedding with a song that is wanted twice: for the first dance, and for the party. */
export function wedding(date = new Date(Date.now() + 30 * 86_400_000)): PlannedEvent {
  const at = (hour: number, minute = 0) => new Date(new Date(date).setHours(hour, minute, 0, 0)).toISOString();
  return {
    event: {
      id: 'ev-1',
      eventName: 'Noor & Eli',
      eventDate: at(18),
      eventTime: at(18),
      endTime: at(23, 30),
      eventType: 'WEDDING',
      status: 'CONFIRMED',
      guestCount: 120,
      contact: { firstName: 'Noor', lastName: 'Haddad', email: 'noor@example.com' },
      eventContacts: [
        {
          role: 'BRIDE',
          contact: { firstName: 'Noor', lastName: 'Haddad', email: 'noor@example.com', phone: '555 0142' },
        },
      ],
      venues: [{ name: 'Old Boathouse', address: '4 Quay Street', city: 'Portland', state: 'ME', zipCode: '04101' }],
      stats: { totalTracks: 2, bucketSongCount: 1, timelineItemCount: 2 },
    },
    timeline: [
      {
        id: 'party',
        order: 2,
        name: 'Party',
        startTime: at(21),
        endTime: at(23, 30),
        energyLevel: 'HIGH',
        targetDuration: 150,
        musicNotes: 'No slow songs, please.',
        songAssignments: [
          { order: 1, song: FERRY },
          { order: 2, song: HARBOUR },
        ],
      },
      { id: 'dance', order: 1, name: 'First Dance', startTime: at(20), songAssignments: [{ order: 1, song: HARBOUR }] },
    ],
    bucket: [RAIN],
    requests: [
      { id: 'r1', title: 'Paper Moon', artist: 'The Lanterns', guestName: 'Aunt Vera', status: 'PENDING' },
      { id: 'r2', title: 'Harbour', artist: 'Blue Canal', guestName: 'Sam', status: 'APPROVED' },
    ],
    notes: 'Our song is "Harbour".\nPlease keep it until the first dance.',
  };
}
