import { z } from 'zod';
import { readableEntries } from '../services/readable-entries';

// What the events service tells. It leaves out what it does not know, or says null. A member of another kind than it
// should be counts as left out: no single one keeps the user from the rest of their events.
const text = z.string().nullish().catch(null);
const number = z.number().nullish().catch(null);
const id = z.union([z.string(), z.number().transform(String)]);

const listOf = <Entry extends z.ZodType>(entry: Entry) => readableEntries(entry).nullish().catch(null);

const contactFields = {
  firstName: text,
  lastName: text,
  email: text,
  phone: text,
  photoUrl: text,
  imageUrl: text,
  avatarUrl: text,
  profilePhotoUrl: text,
};
const contactSchema = z.object(contactFields);
export type BrivoraContact = z.infer<typeof contactSchema>;

/** Names a contact, or is one itself. */
const eventContactSchema = z.object({ ...contactFields, role: text, contact: contactSchema.nullish().catch(null) });
type BrivoraEventContact = z.infer<typeof eventContactSchema>;

const venueSchema = z.object({ name: text, address: text, city: text, state: text, zipCode: text });
export type BrivoraVenue = z.infer<typeof venueSchema>;

export const eventSchema = z.object({
  id,
  eventName: text,
  eventDate: text,
  eventTime: text,
  endTime: text,
  /** "WEDDING", "CORPORATE" … */
  eventType: text,
  status: text,
  guestCount: number,
  venues: listOf(venueSchema),
  contact: contactSchema.nullish().catch(null),
  eventContacts: listOf(eventContactSchema),
  stats: z.object({ totalTracks: number, bucketSongCount: number, timelineItemCount: number }).nullish().catch(null),
});
export type BrivoraEvent = z.infer<typeof eventSchema>;

export const eventsResponseSchema = z.object({
  data: readableEntries(eventSchema),
  meta: z.object({ total: z.number(), totalPages: z.number(), page: z.number() }),
});
/** A page of the user's events. */
export type BrivoraEventsResponse = z.infer<typeof eventsResponseSchema>;

const songPlaceSchema = z.object({ id: text, timelineItemId: id, order: number });
export type SongPlace = z.infer<typeof songPlaceSchema>;

const songSchema = z.object({
  id,
  title: text,
  artist: text,
  album: text,
  spotifyId: text,
  bpm: number,
  key: text,
  tags: listOf(z.string()),
  notes: text,
  /** Its places in the timeline. A song without any lies in the bucket: wanted, at no certain time. */
  timelineItems: listOf(songPlaceSchema),
});
export type BrivoraSong = z.infer<typeof songSchema>;

/** A part of the evening, such as the first dance. */
const timelineItemSchema = z.object({
  id,
  order: number,
  name: text,
  title: text,
  label: text,
  description: text,
  eventType: text,
  startTime: text,
  endTime: text,
  musicNotes: text,
  energyLevel: z.union([z.string(), z.number()]).nullish().catch(null),
  /** In minutes. */
  targetDuration: number,
  songAssignments: listOf(z.object({ order: number, song: songSchema.nullish().catch(null) })),
});
export type BrivoraTimelineItem = z.infer<typeof timelineItemSchema>;

export const timelineSchema = z.object({
  id: id.nullish().catch(null),
  name: text,
  description: text,
  items: listOf(timelineItemSchema),
});

export const planSchema = z.object({
  id: id.nullish().catch(null),
  notes: text,
  isApproved: z.boolean().nullish().catch(null),
});

export const bucketSchema = z.object({ songs: listOf(songSchema) });

const guestRequestSchema = z.object({
  id: id.nullish().catch(null),
  title: text,
  artist: text,
  guestName: text,
  /** "APPROVED", "PENDING" or "DENIED". */
  status: text,
});
export type BrivoraGuestRequest = z.infer<typeof guestRequestSchema>;

const guestRequests = listOf(guestRequestSchema);
/** The service puts its guests' requests into one of three places. */
export const guestRequestsSchema = z.object({
  requests: guestRequests,
  data: z
    .union([readableEntries(guestRequestSchema), z.object({ requests: guestRequests })])
    .nullish()
    .catch(null),
});

/** A song with all of its places. */
export type PlannedSong = BrivoraSong & { timelineItems: SongPlace[] };

interface BrivoraTimeline {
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
