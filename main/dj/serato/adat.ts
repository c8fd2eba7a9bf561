import { decodeUtf16BE, encodeUtf16BE, type SeratoTlvEntry } from './tlv';

/** What an "adat" entry of Serato's play logs holds of a play or a session, by the numbers that Serato gives its fields. */
export type SeratoAdat = ReadonlyMap<number, Buffer>;

const HEADER_SIZE = 8;
/** A text of so few bytes is an empty one. */
const EMPTY_TEXT_SIZE = 4;
const EARLIEST_SECONDS = Date.UTC(2000, 0) / 1000;
const LATEST_SECONDS = Date.UTC(2050, 0) / 1000;
/** Times and durations. */
const WIDE_FIELDS = [28, 29, 43, 44, 45, 53];

/** The fields up to the first that does not fit. The first of a number counts. */
export function parseSeratoAdat(bytes: Buffer): SeratoAdat {
  const fields = new Map<number, Buffer>();
  let start = 0;
  while (start + HEADER_SIZE <= bytes.length) {
    const content = start + HEADER_SIZE;
    const end = content + bytes.readUInt32BE(start + 4);
    if (end > bytes.length) break;
    const key = bytes.readUInt32BE(start);
    if (!fields.has(key)) fields.set(key, bytes.subarray(content, end));
    start = end;
  }
  return fields;
}

export function adatFieldString(adat: SeratoAdat, key: number): string {
  const data = adat.get(key);
  return data && data.length > EMPTY_TEXT_SIZE ? decodeUtf16BE(data) : '';
}

export function adatFieldUint(adat: SeratoAdat, key: number): number | null {
  const data = adat.get(key);
  if (data?.length === 8) return Number(data.readBigUInt64BE());
  return data && [1, 2, 4].includes(data.length) ? data.readUIntBE(0, data.length) : null;
}

/** Null for a time that no play can have. */
export function adatFieldDate(adat: SeratoAdat, key: number): Date | null {
  const seconds = adatFieldUint(adat, key);
  const isPossible = seconds !== null && seconds >= EARLIEST_SECONDS && seconds <= LATEST_SECONDS;
  return isPossible ? new Date(seconds * 1000) : null;
}

/** The entry as Serato writes it. This application only reads play logs; its samples and tests need some. */
export function adatEntry(fields: Readonly<Record<number, string | number | Date>>): SeratoTlvEntry {
  const pieces = Object.entries(fields).flatMap(([key, value]) => {
    const data = typeof value === 'string' ? encodeUtf16BE(value) : numberData(Number(key), value);
    const header = Buffer.alloc(HEADER_SIZE);
    header.writeUInt32BE(Number(key));
    header.writeUInt32BE(data.length, 4);
    return [header, data];
  });
  return { tag: 'adat', data: Buffer.concat(pieces) };
}

function numberData(key: number, value: number | Date): Buffer {
  const data = Buffer.alloc(8);
  data.writeBigUInt64BE(BigInt(value instanceof Date ? Math.floor(value.getTime() / 1000) : value));
  return WIDE_FIELDS.includes(key) ? data : data.subarray(4);
}
