interface ByteRange {
  start: number;
  /** The last byte, as the header counts. */
  end: number;
}

export interface ByteSource {
  size: number;
  /** The bytes from `start` up to and including `end`, in pieces. */
  read(start: number, end: number): AsyncIterable<Buffer>;
}

/**
 * The one range that a request asks for. Undefined when it asks for the whole, or for several pieces, which any server
 * may answer with the whole. 'none' when it lies beyond the end.
 */
export function parseRange(header: string | null, size: number): ByteRange | 'none' | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (first === undefined || last === undefined || (first === '' && last === '')) return undefined;
  const start = first === '' ? Math.max(0, size - Number(last)) : Number(first);
  const end = first === '' || last === '' ? size - 1 : Math.min(Number(last), size - 1);
  return start > end ? 'none' : { start, end };
}
