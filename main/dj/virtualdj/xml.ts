/**
 * One element of VirtualDJ's files, with the places of its parts in the text: an edit cuts out exactly what it means and
 * leaves the rest as it was written.
 */
export interface XmlElement {
  name: string;
  /** As written, from behind the name. */
  attributes: string;
  start: number;
  /** Behind the start tag. */
  contentStart: number;
  /** Where the end tag begins. An empty element ends with its start tag. */
  contentEnd: number;
  end: number;
  /** False when there is no end tag: the text was cut off or is damaged. */
  isClosed: boolean;
  children: XmlElement[];
}

export interface TextEdit {
  start: number;
  end: number;
  text: string;
}

/** What stands in comments, raw text and instructions is no tag. */
const TAG =
  /<!--.*?(?:-->|$)|<!\[CDATA\[.*?(?:\]\]>|$)|<\?.*?(?:\?>|$)|<(\/?)([^\s"'<>/=!?]+)((?:\s(?:[^"'<>]|"[^"<]*"|'[^'<]*')*|\/)?)>/gs;
const ATTRIBUTE = /\s([^\s"'<>/=]+)(?:\s*=\s*("[^"]*"|'[^']*'))?/g;

/** The elements of a text or of a piece of one. Whatever is damaged, the rest is read. */
export function parseXml(text: string): XmlElement[] {
  const roots: XmlElement[] = [];
  const open: XmlElement[] = [];
  /** How many elements of each name are open. A damaged text can have thousands of end tags that close none. */
  const counts = new Map<string, number>();
  const count = (element: XmlElement, change: number) =>
    counts.set(element.name, (counts.get(element.name) ?? 0) + change);
  for (const { 0: tag, 1: slash, 2: name, 3: inner = '', index: start } of text.matchAll(TAG)) {
    const end = start + tag.length;
    if (!name) continue;
    if (slash) {
      if (!counts.get(name)) continue;
      const [closed, ...unclosed] = open.splice(open.findLastIndex((element) => element.name === name));
      for (const element of [closed as XmlElement, ...unclosed]) count(element, -1);
      Object.assign(closed as XmlElement, { contentEnd: start, end, isClosed: true });
      for (const element of unclosed) Object.assign(element, { contentEnd: start, end: start });
      continue;
    }
    const isEmpty = inner.endsWith('/');
    const attributes = isEmpty ? inner.slice(0, -1) : inner;
    const [contentEnd, elementEnd] = isEmpty ? [end, end] : [text.length, text.length];
    const element: XmlElement = {
      name,
      attributes,
      start,
      contentStart: end,
      contentEnd,
      end: elementEnd,
      isClosed: isEmpty,
      children: [],
    };
    (open.at(-1)?.children ?? roots).push(element);
    if (isEmpty) continue;
    open.push(element);
    count(element, 1);
  }
  return roots;
}

/** Whether nothing in an element was left open. What else stands in it might not be what it seems. */
export function isWhole({ isClosed, children }: XmlElement): boolean {
  return isClosed && children.every(isWhole);
}

/** By name. One without a value counts as empty. */
export function attributesOf({ attributes }: XmlElement): Map<string, string> {
  const values = new Map<string, string>();
  for (const match of attributes.matchAll(ATTRIBUTE)) {
    values.set(match[1] as string, decodeXml(match[2]?.slice(1, -1) ?? ''));
  }
  return values;
}

/** Gives an attribute another value, adds it, or takes it away when there is no value. */
export function attributeEdit(element: XmlElement, name: string, value: string | undefined): TextEdit {
  const base = element.start + 1 + element.name.length;
  const quoted = value === undefined ? undefined : `"${escapeXmlAttribute(value)}"`;
  for (const match of element.attributes.matchAll(ATTRIBUTE)) {
    if (match[1] !== name) continue;
    const start = base + match.index;
    const end = start + match[0].length;
    if (quoted === undefined) return { start, end, text: '' };
    return match[2] ? { start: end - match[2].length, end, text: quoted } : { start: end, end, text: `=${quoted}` };
  }
  const end = base + element.attributes.trimEnd().length;
  return { start: end, end, text: quoted === undefined ? '' : ` ${name}=${quoted}` };
}

/** Takes away an element with the line that it stands in. */
export function removal(text: string, { start, end }: XmlElement): TextEdit {
  let from = start;
  while (text[from - 1] === ' ' || text[from - 1] === '\t') from -= 1;
  if (text[from - 1] === '\n') from -= text[from - 2] === '\r' ? 2 : 1;
  return { start: from, end, text: '' };
}

export function applyEdits(text: string, edits: readonly TextEdit[]): string {
  let result = '';
  let position = 0;
  for (const edit of [...edits].sort((a, b) => a.start - b.start)) {
    result += text.slice(position, edit.start) + edit.text;
    position = edit.end;
  }
  return result + text.slice(position);
}

const CHARACTERS: Record<string, string> = { amp: '&', quot: '"', apos: "'", lt: '<', gt: '>' };

/** Other references than those to characters stay as they are: what a file declares itself is not trusted. */
export function decodeXml(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:#(\d+)|#x([\da-f]+)|([a-z]+));/gi, (reference, decimal, hexadecimal, name) => {
    if (name) return CHARACTERS[name] ?? reference;
    const code = decimal ? Number.parseInt(decimal, 10) : Number.parseInt(hexadecimal, 16);
    return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });
}

/** Leaves out what no XML may hold: one such character would keep VirtualDJ from reading its whole library. */
export function escapeXmlAttribute(text: string): string {
  return text
    .replace(/[^\t\n\r -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu, '')
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&apos;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replace(/[\t\n\r]/g, (character) => `&#${character.charCodeAt(0)};`);
}
