import type { Id3Frame, Id3Version } from './id3-tag';

/** How a frame writes its texts: its first byte says so. */
const LATIN_1 = 0;
const UTF_16 = 1;
const UTF_16_BIG_ENDIAN = 2;
const UTF_8 = 3;

/** The plainest that can hold the texts, since old players know no other. */
function encodingFor(texts: string[], version: Id3Version): number {
  if (texts.every((text) => /^[\0-\x7f\xa0-\xff]*$/.test(text))) return LATIN_1;
  return version === 4 ? UTF_8 : UTF_16;
}

function encode(text: string, encoding: number): Buffer {
  if (encoding === UTF_16) return Buffer.from(`\ufeff${text}`, 'utf16le');
  return Buffer.from(text, encoding === UTF_8 ? 'utf8' : 'latin1');
}

function decode(bytes: Buffer, encoding: number): string {
  if (encoding === UTF_8) return new TextDecoder().decode(bytes);
  if (encoding !== UTF_16 && encoding !== UTF_16_BIG_ENDIAN) return bytes.toString('latin1');
  const isBigEndian = encoding === UTF_16_BIG_ENDIAN || (bytes[0] === 0xfe && bytes[1] === 0xff);
  return new TextDecoder(isBigEndian ? 'utf-16be' : 'utf-16le').decode(bytes);
}

const zero = (encoding: number) => Buffer.alloc(encoding === UTF_16 || encoding === UTF_16_BIG_ENDIAN ? 2 : 1);

/** The text up to its zero, and what follows that. */
function takeText(bytes: Buffer, encoding: number): [text: string, rest: Buffer] {
  const step = zero(encoding).length;
  let end = 0;
  while (end < bytes.length && (bytes[end] !== 0 || (step === 2 && bytes[end + 1] !== 0))) end += step;
  return [decode(bytes.subarray(0, end), encoding), bytes.subarray(end + step)];
}

/** What a text frame holds: "T" and three more letters. Empty texts do not count. */
export function textsIn({ content }: Id3Frame): string[] {
  const texts: string[] = [];
  for (let rest = content.subarray(1); rest.length > 0; ) {
    const [text, next] = takeText(rest, content[0] ?? LATIN_1);
    if (text) texts.push(text);
    rest = next;
  }
  return texts;
}

export function textFrame(id: string, texts: string[], version: Id3Version): Id3Frame {
  const encoding = encodingFor(texts, version);
  const parts = texts.flatMap((text, index) => [...(index > 0 ? [zero(encoding)] : []), encode(text, encoding)]);
  return { id, content: Buffer.concat([Buffer.of(encoding), ...parts]) };
}

interface Id3Comment {
  /** Three letters. */
  language: string;
  /** Programs keep values of their own in comments that have one. */
  description: string;
  text: string;
}

/** What a "COMM" frame says. */
export function commentIn({ content }: Id3Frame): Id3Comment {
  const encoding = content[0] ?? LATIN_1;
  const [description, rest] = takeText(content.subarray(4), encoding);
  return { language: content.toString('latin1', 1, 4), description, text: takeText(rest, encoding)[0] };
}

export function commentFrame({ language, description, text }: Id3Comment, version: Id3Version): Id3Frame {
  const encoding = encodingFor([description, text], version);
  const start = Buffer.concat([Buffer.of(encoding), Buffer.from(language, 'latin1')]);
  const content = [start, encode(description, encoding), zero(encoding), encode(text, encoding)];
  return { id: 'COMM', content: Buffer.concat(content) };
}

/** What programs keep in a tag beside its texts. */
interface Id3Object {
  description: string;
  data: Buffer;
}

/** What a "GEOB" frame holds. */
export function objectIn({ content }: Id3Frame): Id3Object {
  const encoding = content[0] ?? LATIN_1;
  const [, name] = takeText(content.subarray(1), LATIN_1);
  const [description, data] = takeText(takeText(name, encoding)[1], encoding);
  return { description, data };
}

export function objectFrame({ description, data }: Id3Object): Id3Frame {
  const start = `\0application/octet-stream\0\0${description}\0`;
  return { id: 'GEOB', content: Buffer.concat([Buffer.from(start, 'latin1'), data]) };
}

/**
 * Takes out the frames that no program can read, and names them. Objects stay whatever they hold, since DJ programs
 * keep their markers in them.
 */
export function withoutCorruptFrames(frames: readonly Id3Frame[]): { frames: Id3Frame[]; corrupt: string[] } {
  const corrupt: string[] = [];
  const sound = frames.filter((frame) => {
    const fault = faultOf(frame);
    if (fault) corrupt.push(fault);
    return !fault;
  });
  return { frames: sound, corrupt };
}

function faultOf({ id, content }: Id3Frame): string | undefined {
  if (id === 'GEOB') return undefined;
  if (id === 'UFID') {
    const [owner, identifier] = takeText(content, LATIN_1);
    return owner && identifier.length > 0 ? undefined : 'UFID (missing owner/identifier)';
  }
  return content.length > 0 ? undefined : id;
}
