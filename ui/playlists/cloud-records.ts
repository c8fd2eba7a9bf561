import { z } from 'zod';
import { songId } from './links/track-links-key';

const number = z.number().nullish();

/** What was measured of a song's sound. All but those with a comment run from 0 to 1. */
export const audioFeaturesSchema = z.looseObject({
  bpm: number,
  /** From 0 (C) to 11. */
  musical_key: number,
  /** 1 is major, 0 minor. */
  mode: number,
  energy: number,
  danceability: number,
  valence: number,
  acousticness: number,
  instrumentalness: number,
  speechiness: number,
  liveness: number,
  /** Decibels. */
  loudness: number,
  time_signature: number,
});
export type AudioFeatures = z.infer<typeof audioFeaturesSchema>;

/** A service that has the song, by one of the words that `findSource` knows. */
export const trackSourceSchema = z.looseObject({
  service: z.string(),
  external_id: z.string().nullish(),
  external_url: z.string().nullish(),
  popularity: number,
});
export type TrackSource = z.infer<typeof trackSourceSchema>;

const linksSchema = z
  .array(z.object({ id: z.string().nullish(), name: z.string().nullish(), url: z.string().nullish() }))
  .nullish();

/** Where a song can be bought, streamed or downloaded. */
export const trackLinksSchema = z.looseObject({
  categories: z.looseObject({
    recordPools: linksSchema,
    streaming: linksSchema,
    stores: linksSchema,
    resources: linksSchema,
  }),
});
export type TrackLinks = z.infer<typeof trackLinksSchema>;

const paginationSchema = z
  .looseObject({
    limit: number,
    offset: number,
    total: number,
    has_more: z.boolean().nullish(),
    /** What the next page is asked by. */
    cursor: z.string().nullish(),
  })
  .nullish();

const resourceTrackSchema = z
  .looseObject({
    /** Files that somebody added to a service's playlist themselves have none there. */
    id: z.string().nullish(),
    name: z.string(),
    popularity: number,
    artist_ids: z.array(z.string()).nullish(),
    audio_features: audioFeaturesSchema.nullish(),
    enrichment: z
      .looseObject({
        genres: z.array(z.string()).nullish(),
        release_year: number,
        sources: z.array(trackSourceSchema).nullish(),
      })
      .nullish(),
    links: trackLinksSchema.nullish(),
  })
  .transform((track) => ({ ...track, id: track.id ?? songId(track.artist_ids?.join(), track.name) }));

/** A playlist, album, artist or song as every source gives it, or a page of its songs. */
export const resourceResponseSchema = z
  .looseObject({
    data: z.looseObject({
      source: z.string().nullish(),
      type: z.string().nullish(),
      id: z.string(),
      name: z.string(),
      description: z.string().nullish(),
      total_tracks: number,
      images: z.array(z.looseObject({ url: z.string().nullish() })).nullish(),
      /** Tidal's pages can have it here. */
      pagination: paginationSchema,
    }),
    /** What a service has taken back can leave a gap. */
    tracks: z.array(resourceTrackSchema.nullable()),
    artists: z.array(z.looseObject({ id: z.string(), name: z.string() })).nullish(),
    pagination: paginationSchema,
  })
  .transform((resource) => {
    const tracks = resource.tracks.filter((track) => track !== null);
    const gaps = resource.tracks.length - tracks.length;
    return { ...resource, tracks, ...(gaps > 0 && { gaps }) };
  });
export type ResourceResponse = z.infer<typeof resourceResponseSchema>;
