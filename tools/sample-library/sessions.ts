import type { DjProgramSlug } from '../../common/dj';
import type { Chance } from './chance';
import { COLLECTING_DAYS, DAY_MS, NEWEST, type SampleTrack } from './collection';

export interface Venue {
  name: string;
  city: string;
  timezone: string;
  /** One of the event types that the library begins with. */
  eventType: string;
  hardware: string;
}

export interface SamplePlay {
  track: SampleTrack;
  playedAt: Date;
  endedAt: Date;
  seconds: number;
  deck: number;
}

/** One evening of a DJ, or an afternoon of listening at home. */
export interface SampleSession {
  /** From 1, in the order of time. */
  id: number;
  /** The DJ began with VirtualDJ, changed to Serato, and takes djay Pro along now and then. */
  program: DjProgramSlug;
  /** None at home. */
  venue: Venue | undefined;
  hardware: string;
  plays: SamplePlay[];
  startedAt: Date;
  endedAt: Date;
}

export const VENUES: Venue[] = [
  { name: 'Kesselhaus', city: 'Berlin', timezone: 'Europe/Berlin', eventType: 'Club', hardware: 'Club Mixer' },
  { name: 'The Lantern Room', city: 'Leeds', timezone: 'Europe/London', eventType: 'Club', hardware: 'Club Mixer' },
  {
    name: 'Bar Mirador',
    city: 'Valencia',
    timezone: 'Europe/Madrid',
    eventType: 'Bar',
    hardware: 'Two-Channel Controller',
  },
  {
    name: 'Harbour View Barn',
    city: 'Galway',
    timezone: 'Europe/Dublin',
    eventType: 'Wedding',
    hardware: 'Two-Channel Controller',
  },
  {
    name: 'Château des Tilleuls',
    city: 'Angers',
    timezone: 'Europe/Paris',
    eventType: 'Wedding',
    hardware: 'Two-Channel Controller',
  },
  {
    name: 'Low Tide FM',
    city: 'Bristol',
    timezone: 'Europe/London',
    eventType: 'Radio',
    hardware: 'Two-Channel Controller',
  },
  { name: 'Open Field', city: 'Ghent', timezone: 'Europe/Brussels', eventType: 'Festival', hardware: 'Club Mixer' },
];
const AT_HOME = 'Offline Player';

/** On average: three evenings, then an afternoon at home. */
const PLAYS_A_SESSION = 65;
const EVENING_MS = 20 * 3_600_000;
const AFTERNOON_MS = 13 * 3_600_000;
/** The DJ steps away, which starts another set. */
const PAUSE_MS = 1_800_000;

/** Years of playing, with about so many plays in all. */
export function playSessions(chance: Chance, all: SampleTrack[], playCount: number): SampleSession[] {
  const count = Math.ceil(playCount / PLAYS_A_SESSION);
  return Array.from({ length: count }, (_, index) => {
    const passed = (index + 1) / count;
    const day = NEWEST - Math.round((1 - passed) * COLLECTING_DAYS) * DAY_MS;
    // Nobody plays what they got later.
    const next = () => pickTrack(chance, all, Math.ceil(passed * all.length));
    const venue = chance.happens(0.75) ? chance.favourite(VENUES) : undefined;
    const plays = venue ? playEvening(chance, next, day + EVENING_MS) : listenAtHome(chance, next, day + AFTERNOON_MS);
    return {
      id: index + 1,
      program: passed < 0.25 ? 'virtualdj' : chance.happens(0.05) ? 'djay' : 'serato',
      venue,
      hardware: venue?.hardware ?? AT_HOME,
      plays,
      startedAt: new Date(Math.min(...plays.map(({ playedAt }) => playedAt.getTime()))),
      endedAt: new Date(Math.max(...plays.map(({ endedAt }) => endedAt.getTime()))),
    };
  });
}

/** An old favourite, or one of those that came lately. */
function pickTrack(chance: Chance, all: SampleTrack[], known: number): SampleTrack {
  const place = Math.floor(chance.fraction() ** 2 * known);
  const track = all[chance.happens(0.5) ? place : known - 1 - Math.floor(place / 4)];
  if (!track) throw new RangeError('Nothing to play');
  return track;
}

/** Each track goes with the one before. */
function playEvening(chance: Chance, next: () => SampleTrack, start: number): SamplePlay[] {
  let bpm = chance.whole(95, 125);
  let now = start + chance.whole(0, 90) * 60_000;
  return Array.from({ length: chance.whole(40, 120) }, (_, play) => {
    const distance = ({ tags }: SampleTrack) => Math.abs((tags.bpm ?? bpm) - bpm);
    const track = [next(), next(), next()].reduce((best, other) => (distance(other) < distance(best) ? other : best));
    bpm = track.tags.bpm ?? bpm;
    const seconds = chance.whole(90, 300);
    const begin = now;
    now += seconds * 1000 + (chance.happens(0.01) ? PAUSE_MS : 0);
    return played(track, begin, seconds, (play % 2) + 1);
  });
}

/** A moment of each track, one after the other. */
function listenAtHome(chance: Chance, next: () => SampleTrack, start: number): SamplePlay[] {
  let now = start + chance.whole(0, 180) * 60_000;
  return Array.from({ length: chance.whole(8, 30) }, () => {
    const seconds = chance.whole(15, 100);
    const begin = now;
    now += (seconds + chance.whole(1, 20)) * 1000;
    return played(next(), begin, seconds, 1);
  });
}

function played(track: SampleTrack, begin: number, seconds: number, deck: number): SamplePlay {
  return { track, playedAt: new Date(begin), endedAt: new Date(begin + seconds * 1000), seconds, deck };
}
