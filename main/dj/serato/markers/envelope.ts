const MIME_TYPE = 'application/octet-stream';
const LINE_LENGTH = 72;
/** Serato reserves this much for a marker object, so that a few more cue points fit without moving the audio. */
const GEOB_OBJECT_SIZE = 470;

export const MARKERS2_NAME = 'Serato Markers2';
export const OLDER_MARKERS_NAME = 'Serato Markers_';
/** The fields of a Vorbis comment. Ogg files have the first, with the payload in plain base64; it counts before the other. */
export const OGG_MARKERS_FIELD = 'SERATO_MARKERS2';
export const VORBIS_MARKERS_FIELD = 'SERATO_MARKERS_V2';

const isMarkerPayload = (bytes: Buffer) => bytes.length >= 2 && bytes[0] === 1 && bytes[1] === 1;

/**
 * The marker payload inside a stored "Serato Markers2" value. An ID3 object holds it in base64; the other formats
 * wrap such an object once more. Undefined when there is no payload in it.
 */
export function extractMarkers2Binary(stored: Buffer): Buffer | undefined {
  const decoded = decodeBase64(isMarkerPayload(stored) ? stored.subarray(2) : stored);
  const enveloped = unwrapEnvelope(decoded, MARKERS2_NAME);
  if (enveloped) return extractMarkers2Binary(enveloped);
  return isMarkerPayload(decoded) ? decoded : undefined;
}

/** What follows the name in an envelope, or undefined when the bytes are no envelope of that name. */
export function unwrapEnvelope(bytes: Buffer, name: string): Buffer | undefined {
  if (!bytes.toString('latin1', 0, MIME_TYPE.length).startsWith(MIME_TYPE)) return undefined;
  const start = bytes.indexOf(`${name}\0`, 0, 'latin1');
  return start < 0 ? undefined : bytes.subarray(start + name.length + 1);
}

/** Base64 with line breaks, fill bytes and, at times, a last letter that completes no byte. */
export function decodeBase64(bytes: Uint8Array): Buffer {
  return Buffer.from(
    Buffer.from(bytes)
      .toString('latin1')
      .replace(/[\s\0]/g, ''),
    'base64',
  );
}

export function buildMarkers2GeobObject(payload: Buffer): Buffer {
  const object = Buffer.concat([Buffer.from([1, 1]), Buffer.from(wrapBase64(payload.toString('base64')))]);
  return object.length < GEOB_OBJECT_SIZE ? Buffer.concat([object], GEOB_OBJECT_SIZE) : object;
}

/** The text that carries a marker object where a tag format takes no bytes. */
export function buildEnvelopedBase64(name: string, content: Buffer, trailingLetter = false): string {
  const envelope = Buffer.concat([Buffer.from(`${MIME_TYPE}\0\0${name}\0`, 'latin1'), content]);
  return wrapBase64(envelope.toString('base64') + (trailingLetter ? 'A' : ''));
}

export function wrapBase64(text: string): string {
  return (text.match(new RegExp(`.{1,${LINE_LENGTH}}`, 'g')) ?? []).join('\n');
}
