import { z } from 'zod';
import { toBase64 } from '../../../common/base64';
import { audioFeaturesSchema, trackSourceSchema } from '../cloud-records';

const number = z.number().nullish();
const text = z.string().nullish();

const curatedTrackSchema = z.looseObject({
  /** Its place in the list. */
  position: number,
  /** Empty for a song that nobody has named. */
  title: text.transform((title) => title ?? ''),
  /** All of them in one text: "Ada & Otto feat. Mara". */
  artist: text,
  key: text,
  bpm: number,
  energy: number,
  danceability: number,
  valence: number,
  popularity: number,
  genre: text,
  genres: z.array(z.string()).nullish(),
  /** Begins with the year. */
  releaseDate: text,
  audioFeatures: audioFeaturesSchema.nullish(),
  sources: z.array(trackSourceSchema).nullish(),
  label: text,
  djcityRid: z.union([z.string(), z.number()]).nullish(),
  previewUrl: text,
  trackLengthSec: number,
});
export type CuratedPlaylistTrack = z.infer<typeof curatedTrackSchema>;

/** A picture in base64, which older records hold byte by byte. */
const pictureSchema = z
  .union([z.string(), z.object({ type: z.literal('Buffer'), data: z.array(z.number()) })])
  .transform((picture) => (typeof picture === 'string' ? picture : toBase64(Uint8Array.from(picture.data))));

export const curatedPlaylistSchema = z
  .looseObject({
    id: z.string(),
    title: z.string(),
    description: text,
    /** One that `providerName` knows, or a newer one. */
    provider: z.string(),
    /** Its page there. */
    externalUrl: text,
    coverImageUrl: text,
    coverImageData: pictureSchema.nullish(),
    coverImageMimeType: text,
    trackCount: number,
    bpmMin: number,
    bpmMax: number,
    genreCounts: z.array(z.object({ name: z.string(), count: z.number() })).nullish(),
    /** Only where one playlist is asked for. */
    tracksData: z.array(curatedTrackSchema).nullish(),
  })
  .transform(({ bpmMin, bpmMax, ...playlist }) => ({
    ...playlist,
    bpmRange: typeof bpmMin === 'number' && typeof bpmMax === 'number' ? { min: bpmMin, max: bpmMax } : undefined,
  }));
/** A playlist that the people behind Harbenlow have put together. */
export type CuratedPlaylist = z.infer<typeof curatedPlaylistSchema>;

const PROVIDER_NAMES: Record<string, string> = {
  spotify: 'Spotify',
  'apple-music': 'Apple Music',
  tidal: 'Tidal',
  'dj-city': 'DJ City',
  beatport: 'Beatport',
  beatsource: 'Beatsource',
  'zip-dj': 'ZipDJ',
  other: 'Other',
};

export const providerName = (provider: string): string => PROVIDER_NAMES[provider] ?? provider;
