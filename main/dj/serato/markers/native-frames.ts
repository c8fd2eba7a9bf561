/** The tag frames of one file as the metadata reader hands them on, under the names of their formats. */
export type NativeFrames = Readonly<Record<string, readonly { id: string; value?: unknown }[] | undefined>>;

const ID3_FORMATS = ['ID3v2.4', 'ID3v2.3', 'ID3v2.2'];

/** The objects of this name that programs have put into the file's ID3 tags, newest tag format first. */
export function id3Objects(frames: NativeFrames, description: string): Buffer[] {
  const objects: Buffer[] = [];
  for (const format of ID3_FORMATS) {
    for (const { id, value } of frames[format] ?? []) {
      const object = id === 'GEOB' ? (value as { description?: string; data?: Uint8Array } | undefined) : undefined;
      if (object?.description === description && object.data) objects.push(Buffer.from(object.data));
    }
  }
  return objects;
}

export function frameValues(frames: NativeFrames, format: 'vorbis' | 'iTunes', id: string): Buffer[] {
  return (frames[format] ?? [])
    .filter((frame) => frame.id === id && frame.value)
    .map(({ value }) => (typeof value === 'string' ? Buffer.from(value, 'latin1') : Buffer.from(value as Uint8Array)));
}
