import { withoutTypedValues } from '../search/page-html';

const SAMPLE_ROWS = 5;
const MOST_BYTES = 49_152;

/** A page as the cloud's author needs it: its markup without scripts and pictures, and of a long list only the first rows. */
export function cleanCaptureHtml(html: string, sampleRows = SAMPLE_ROWS, maxBytes = MOST_BYTES): string {
  const markup = withoutTypedValues(html)
    .replace(/<(script|style)\b[\s\S]*?<\/\1\s*>/gi, '')
    .replace(/\b(src|href)=(["'])data:[\s\S]*?\2/gi, '$1=$2$2');
  return truncateUtf8(sampleTableRows(markup, sampleRows) ?? sampleDensestGroup(markup, sampleRows), maxBytes);
}

function sampleTableRows(html: string, count: number): string | undefined {
  const body = /<tbody\b[^>]*>/i.exec(html);
  const start = body ? body.index + body[0].length : 0;
  const rows = [...html.matchAll(/<tr\b/gi)].map(({ index }) => index).filter((index) => index >= start);
  // Without a body, the first row is the head.
  const kept = body ? count : count + 1;
  return elide(html, rows, kept, '<tr> rows');
}

/** Lists of other elements are told by the class that most of them share. */
function sampleDensestGroup(html: string, count: number): string {
  const places = new Map<string, number[]>();
  for (const { 1: names = '', index } of html.matchAll(/<[a-z][^\s<>]*(?:\s[^<>]*?)?\sclass="([^"]*)"/gi)) {
    for (const name of new Set(names.split(/\s+/).filter(Boolean))) {
      const known = places.get(name);
      if (known) known.push(index);
      else places.set(name, [index]);
    }
  }
  const [name, rows = []] = [...places].reduce<[string, number[]]>(
    (densest, group) => (group[1].length > densest[1].length ? group : densest),
    ['', []],
  );
  return elide(html, rows, count, `".${name}" rows`) ?? html;
}

/** Cuts all rows but the first ones. What follows the last one stays. */
function elide(html: string, rows: number[], kept: number, what: string): string | undefined {
  const [first, last] = [rows[kept], rows.at(-1)];
  if (first === undefined || last === undefined) return undefined;
  const note = `<!-- elided ${rows.length - kept} of ${rows.length} ${what} -->`;
  return html.slice(0, first) + note + html.slice(findElementEnd(html, last));
}

function findElementEnd(html: string, offset: number): number {
  const [, name] = /^<([a-z][\w-]*)/i.exec(html.slice(offset, offset + 64)) ?? [];
  if (!name) return html.length;
  const tags = new RegExp(`<(/?)${name}\\b[^>]*>`, 'gi');
  tags.lastIndex = offset;
  let depth = 0;
  for (let tag = tags.exec(html); tag; tag = tags.exec(html)) {
    depth += tag[1] ? -1 : 1;
    if (depth === 0) return tags.lastIndex;
  }
  return html.length;
}

function truncateUtf8(text: string, budget: number): string {
  const bytes = Buffer.from(text);
  let end = Math.min(budget, bytes.length);
  // No character is cut in two.
  while (end < bytes.length && ((bytes[end] ?? 0) & 0xc0) === 0x80) end--;
  return bytes.toString('utf8', 0, end);
}
