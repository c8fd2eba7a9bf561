/** What the events service tells. It leaves out what it does not know, or says null. */
type Maybe<Value> = Value | null | undefined;

export interface BrivoraContact {
  firstName?: Maybe<string>;
  lastName?: Maybe<string>;
  email?: Maybe<string>;
  phone?: Maybe<string>;
  photoUrl?: Maybe<string>;
  imageUrl?: Maybe<string>;
  avatarUrl?: Maybe<string>;
  profilePhotoUrl?: Maybe<string>;
}

/** Names a contact, or is one itself. */
export interface BrivoraEventContact extends BrivoraContact {
  role?: Maybe<string>;
  contact?: Maybe<BrivoraContact>;
}

export interface BrivoraVenue {
  name?: Maybe<string>;
  address?: Maybe<string>;
  city?: Maybe<string>;
  state?: Maybe<string>;
  zipCode?: Maybe<string>;
}

export interface BrivoraEvent {
  id: string;
  eventName: string;
  eventDate?: Maybe<string>;
  eventTime?: Maybe<string>;
  endTime?: Maybe<string>;
  /** "WEDDING", "CORPORATE" … */
  eventType?: Maybe<string>;
  status?: Maybe<string>;
  guestCount?: Maybe<number>;
  venues?: Maybe<BrivoraVenue[]>;
  contact?: Maybe<BrivoraContact>;
  eventContacts?: Maybe<BrivoraEventContact[]>;
  stats?: Maybe<{
    totalTracks?: Maybe<number>;
    bucketSongCount?: Maybe<number>;
    timelineItemCount?: Maybe<number>;
  }>;
}

/** A page of the user's events. */
export interface BrivoraEventsResponse {
  data: BrivoraEvent[];
  meta: { total: number; totalPages: number; page: number };
}

/** A part of the evening, such as the first dance. */
export interface BrivoraTimelineItem {
  id: string;
  order?: Maybe<number>;
  name?: Maybe<string>;
  title?: Maybe<string>;
  label?: Maybe<string>;
  description?: Maybe<string>;
  eventType?: Maybe<string>;
  startTime?: Maybe<string>;
  endTime?: Maybe<string>;
  musicNotes?: Maybe<string>;
  energyLevel?: Maybe<string | number>;
  /** In minutes. */
  targetDuration?: Maybe<number>;
  songAssignments?: Maybe<{ order?: Maybe<number>; song?: Maybe<BrivoraSong> }[]>;
}

export interface BrivoraSong {
  id: string;
  title?: Maybe<string>;
  artist?: Maybe<string>;
  album?: Maybe<string>;
  spotifyId?: Maybe<string>;
  albumArtUrl?: Maybe<string>;
  bpm?: Maybe<number>;
  key?: Maybe<string>;
  tags?: Maybe<string[]>;
  source?: Maybe<string>;
  notes?: Maybe<string>;
  /** Its places in the timeline. A song without any lies in the bucket: wanted, at no certain time. */
  timelineItems?: Maybe<SongPlace[]>;
}

export interface SongPlace {
  id?: Maybe<string>;
  timelineItemId: string;
  order?: Maybe<number>;
}

/** A song with all of its places. */
export type PlannedSong = BrivoraSong & { timelineItems: SongPlace[] };

export interface BrivoraGuestRequest {
  id: string;
  title?: Maybe<string>;
  artist?: Maybe<string>;
  guestName?: Maybe<string>;
  /** "APPROVED", "PENDING" or "DENIED". */
  status?: Maybe<string>;
}

export interface BrivoraTimeline {
  id: string;
  name: string | null;
  description: string | null;
  items: BrivoraTimelineItem[];
}

export interface BrivoraMusicPlan {
  id: string;
  isApproved: boolean;
  notes: string | null;
  /** All of them, each once. */
  songs: PlannedSong[];
  bucketSongs: PlannedSong[];
  guestRequests: BrivoraGuestRequest[];
}

export interface BrivoraEventDetail extends BrivoraEvent {
  eventContacts: BrivoraEventContact[];
  timeline: BrivoraTimeline | null;
  musicPlan: BrivoraMusicPlan | null;
}
