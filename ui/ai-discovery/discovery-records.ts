import { z } from 'zod';
import { audioFeaturesSchema, trackSourceSchema } from '../playlists/cloud-records';
import { readableEntries } from '../services/readable-entries';

const text = z.string().nullish();
const number = z.number().nullish();
const texts = z.array(z.string()).nullish();

/** What the service has understood so far of what the user wants. */
const playlistBriefSchema = z.looseObject({
  occasion: text,
  duration_minutes: number,
  genre_blend: texts,
  mood_modifier: text,
  recognition: text,
  /** The first year and the last. */
  era_band: z.array(z.number().nullable()).nullish(),
});
export type PlaylistBrief = z.infer<typeof playlistBriefSchema>;

const aiGeneratedTrackSchema = z.looseObject({
  /** From 1. */
  position: z.number(),
  title: z.string(),
  artist: text,
  trackId: text,
  bpm: number,
  /** "8A", where it is known. */
  camelotKey: text,
  /** In any other form. */
  key: text,
  energy: number,
  danceability: number,
  valence: number,
  release_year: number,
  genres: texts,
  popularity: number,
  enrichmentStatus: text,
  audioFeatures: audioFeaturesSchema.nullish(),
  sources: z.array(trackSourceSchema).nullish(),
});
export type AIGeneratedTrack = z.infer<typeof aiGeneratedTrackSchema>;

const followUpOptionSchema = z.looseObject({ label: z.string(), value: z.string() });
/** A ready answer to a question. */
export type FollowUpOption = z.infer<typeof followUpOptionSchema>;

const discoveryPhaseSchema = z.looseObject({ label: z.string(), ms: z.number() });
/** Something to read while the set is put together. */
export type DiscoveryPhase = z.infer<typeof discoveryPhaseSchema>;

export const generateResponseSchema = z
  .looseObject({
    /** "ready", "off-topic", "hydrating" while the service still fetches music. Anything else is a question. */
    status: z.string(),
    brief: playlistBriefSchema.nullish(),
    followUpQuestion: text,
    followUpMessage: text,
    /** The part of the brief that the question is about. */
    missingField: text,
    hint: text,
    followUpOptions: z.array(followUpOptionSchema).nullish(),
    retryAfterSeconds: number,
    generatedPlaylistId: text,
    name: text,
    tracks: z.array(aiGeneratedTrackSchema).nullish(),
    phases: z.array(discoveryPhaseSchema).nullish(),
  })
  .refine(
    ({ status, generatedPlaylistId: id }) => status !== 'ready' || !['', '.', '..'].includes(id ?? ''),
    'A set without an id that leads to it',
  )
  .refine(
    ({ status, followUpQuestion }) => ['ready', 'hydrating', 'off-topic'].includes(status) || followUpQuestion?.trim(),
    'A question without words',
  );
export type GenerateResponse = z.infer<typeof generateResponseSchema>;

export const refineResponseSchema = z.looseObject({
  status: text,
  followUpMessage: text,
  tracks: z.array(aiGeneratedTrackSchema).nullish(),
});
export type RefineResponse = z.infer<typeof refineResponseSchema>;

const summarySchema = z.looseObject({
  top_genres: texts,
  top_keys: texts,
  bpm_min: number,
  bpm_max: number,
  avg_popularity: number,
  avg_energy: number,
  avg_valence: number,
  total_duration_ms: number,
});
export type GeneratedPlaylistSummary = z.infer<typeof summarySchema>;

export const generatedPlaylistSchema = z.looseObject({
  id: z.string(),
  name: text,
  /** With these words its conversation began. */
  prompt: text,
  status: text,
  track_count: number,
  created_at: text,
  summary: summarySchema.nullish(),
  parsed_query: playlistBriefSchema.nullish(),
  tracks: z.array(aiGeneratedTrackSchema).nullish(),
});
/** A set that the service has stored for the user. */
export type GeneratedPlaylist = z.infer<typeof generatedPlaylistSchema>;

export const generatedPlaylistListSchema = z.looseObject({ playlists: readableEntries(generatedPlaylistSchema) });
export type GeneratedPlaylistList = z.infer<typeof generatedPlaylistListSchema>;

export interface ConversationMessage {
  role: 'user' | 'assistant';
  content: string;
}

export interface GenerateRequest {
  /** What the user said last. */
  message: string;
  /** What was said before. Left out at the beginning. */
  history?: ConversationMessage[];
}
