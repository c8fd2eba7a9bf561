/** Four bytes of seven bits each, as ID3v2 and the older Serato tag write numbers. */
export function readSyncSafeInt(bytes: Uint8Array, offset: number): number {
  let value = 0;
  for (const byte of bytes.subarray(offset, offset + 4)) value = (value << 7) | (byte & 0x7f);
  return value;
}

export function writeSyncSafeInt(value: number): Buffer {
  return Buffer.from([21, 14, 7, 0].map((shift) => (value >> shift) & 0x7f));
}
