/** What encoders say of an MP3 file in its first frame, which has no sound. */
interface Mp3Info {
  isConstantBitRate: boolean;
  /** The first four letters of the encoder's name. */
  encoder: string;
  /** The silent samples that it has put before the music. */
  delaySamples: number;
}

/** Reads it from the frame that begins at a place. Undefined when it is one of sound, or cut off. */
export function mp3InfoAt(bytes: Buffer, frame: number): Mp3Info | undefined {
  if (frame + 4 > bytes.length) return undefined;
  const header = bytes.readUInt32BE(frame);
  const isMpeg1 = ((header >>> 19) & 3) === 3;
  const isMono = ((header >>> 6) & 3) === 3;
  const sideInformation = isMpeg1 ? (isMono ? 17 : 32) : isMono ? 9 : 17;
  const tag = frame + 4 + sideInformation;
  const name = bytes.toString('latin1', tag, tag + 4);
  if (!['Xing', 'Info'].includes(name) || tag + 8 > bytes.length) return undefined;

  const flags = bytes.readUInt32BE(tag + 4);
  const optionalFields = [4, 4, 100, 4].filter((_size, bit) => flags & (1 << bit));
  const encoder = tag + 8 + optionalFields.reduce((sum, size) => sum + size, 0);
  if (encoder + 24 > bytes.length) return undefined;
  return {
    isConstantBitRate: name === 'Info',
    encoder: bytes.toString('latin1', encoder, encoder + 4),
    delaySamples: bytes.readUInt16BE(encoder + 21) >>> 4,
  };
}
