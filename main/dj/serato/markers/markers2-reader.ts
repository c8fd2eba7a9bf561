/*
 * Turns the Serato tags of an audio file into one set of markers. Both ways in, from frames
 * already parsed and from a path, gather raw tag values into the same three-part shape and hand it
 * to one decoding step, which unwraps and parses them. A failure is logged at debug level and ends
 * as null, so the result alone does not tell an unreadable tag from an absent one.
 */
import type { SeratoMarkersData } from '../../program-markers';
import {
  decodeBase64,
  extractMarkers2Binary,
  MARKERS2_NAME,
  OGG_MARKERS_FIELD,
  OLDER_MARKERS_NAME,
  unwrapEnvelope,
  VORBIS_MARKERS_FIELD,
} from './envelope';
import type { MarkerLog } from './marker-log';
import { parseMarkers2Binary } from './markers2';
import { frameValues, id3Objects, type NativeFrames } from './native-frames';
import { decodeMarkersV1Id3, decodeMarkersV1Mp4, markersV1ToMarkers2, type SeratoMarkersV1Data } from './older-markers';
import { findStoredMarkers, type StoredMarkers } from './stored-markers';

/** Finds cue points, loops, track colour and tempo lock that Serato has put into an audio file. */
export class SeratoMarkers2Reader {
  readonly #log: MarkerLog;

  constructor(log: MarkerLog) {
    this.#log = log;
  }

  /** From the frames that the metadata reader has read anyway. */
  readFromNativeFrames(frames: NativeFrames): SeratoMarkersData | null {
    try {
      // The order of this list is the order of trial: ID3 objects, then the Ogg field ahead of the
      // other Vorbis field, then the iTunes atom. Of the older tags only the first of each kind is
      // taken.
      return this.decode({
        markers2: [
          ...id3Objects(frames, MARKERS2_NAME),
          ...frameValues(frames, 'vorbis', OGG_MARKERS_FIELD),
          ...frameValues(frames, 'vorbis', VORBIS_MARKERS_FIELD),
          ...frameValues(frames, 'iTunes', '----:com.serato.dj:markersv2'),
        ],
        olderId3: id3Objects(frames, OLDER_MARKERS_NAME)[0],
        olderMp4: frameValues(frames, 'iTunes', '----:com.serato.dj:markers')[0],
      });
    } catch (error) {
      this.#log.debug('Failed to read Serato markers from native frames:', error);
      return null;
    }
  }

  /** From the file itself, of which only the tag is read where the format allows it. */
  async readFromFile(path: string): Promise<SeratoMarkersData | null> {
    try {
      // The await has to stay inside the try, or a failed read would reject to the caller and not
      // end as null.
      return this.decode(await findStoredMarkers(path, this.#log));
    } catch (error) {
      this.#log.debug(`Failed to read Serato markers from ${path}:`, error);
      return null;
    }
  }

  /** The first readable "Serato Markers2" counts, then the older tag. */
  private decode({ markers2, olderId3, olderMp4 }: StoredMarkers): SeratoMarkersData | null {
    for (const stored of markers2) {
      // A value without a payload is skipped, but the first payload found ends the search whatever
      // its parsing yields, even when an older tag is there too.
      const payload = extractMarkers2Binary(stored);
      if (payload) return parseMarkers2Binary(payload);
    }
    if (olderId3) return this.importLegacyMarkers(decodeMarkersV1Id3(olderId3), 'the legacy Serato Markers_ GEOB');
    if (olderMp4) return this.importLegacyMarkers(decodeLegacyM4aMarkers(olderMp4), 'the legacy markers atom');
    return null;
  }

  private importLegacyMarkers(older: SeratoMarkersV1Data | undefined, source: string): SeratoMarkersData | null {
    const markers = older && markersV1ToMarkers2(older);
    // An older tag without cue points and loops counts as no markers, even if it gives a track
    // colour.
    if (!markers || markers.cuePoints.length + markers.loops.length === 0) return null;
    this.#log.debug(`No usable Serato Markers2; imported markers from ${source}`);
    return markers;
  }
}

function decodeLegacyM4aMarkers(stored: Buffer): SeratoMarkersV1Data | undefined {
  // The MP4 form is base64 around an envelope, so both come off before decoding. The ID3 object is
  // decoded as it stands.
  const payload = unwrapEnvelope(decodeBase64(stored), OLDER_MARKERS_NAME);
  return payload && decodeMarkersV1Mp4(payload);
}
