/** The tables that a model may read. */
export const AI_QUERY_ALLOWED_TABLES = [
  'dj_play_history',
  'tracks',
  'dj_apps',
  'venues',
  'event_types',
  'set_metadata',
  'forgotten_tracks_state',
];

const AI_QUERY_FORBIDDEN_KEYWORDS = [
  'PRAGMA',
  'ATTACH',
  'DETACH',
  'INSERT',
  'UPDATE',
  'DELETE',
  'REPLACE',
  'CREATE',
  'DROP',
  'ALTER',
  'VACUUM',
  'REINDEX',
  'ANALYZE',
  'BEGIN',
  'COMMIT',
  'ROLLBACK',
  'SAVEPOINT',
];

type SafeSqlVerdict = { ok: true; sql: string } | { ok: false; reason: string };

interface Bounds {
  /** At least 1. */
  maxRows: number;
  /** Everything that the library has by a name: tables, views and what belongs to indexes. */
  tables: string[];
}

/** Judges a query that a model wrote, and sees to it that it ends at a number of rows. */
export function validateSafeSql(query: unknown, { maxRows, tables }: Bounds): SafeSqlVerdict {
  const sql = typeof query === 'string' ? query.trim() : '';
  if (sql === '') return refuse('Empty SQL.');
  if (/--|\/\*/.test(sql)) return refuse('SQL comments are not allowed.');
  if (hasStatementSeparator(sql)) return refuse('Multiple statements are not allowed; use one SELECT.');
  if (FORBIDDEN.test(sql)) return refuse('Only SELECT statements are allowed.');
  if (!/^(?:WITH|SELECT)\b/i.test(sql)) return refuse('Query must start with SELECT or WITH.');
  const refused = findRefusedTable(sql, tables);
  if (refused !== undefined) {
    const allowed = AI_QUERY_ALLOWED_TABLES.join(', ');
    return refuse(`Table "${refused}" is not on the allowed list. Allowed: ${allowed}.`);
  }
  return { ok: true, sql: limitRows(sql.replace(/\s*;$/, ''), maxRows) };
}

/** One at the end separates nothing. */
function hasStatementSeparator(sql: string): boolean {
  return sql.trim().replace(/;$/, '').includes(';');
}

function refuse(reason: string): SafeSqlVerdict {
  return { ok: false, reason };
}

const FORBIDDEN = new RegExp(`\\b(?:${AI_QUERY_FORBIDDEN_KEYWORDS.join('|')})\\b`, 'i');

function findRefusedTable(sql: string, tables: string[]): string | undefined {
  const text = sql.toLowerCase();
  const defined = [...text.matchAll(/\b([a-z_]\w*)\s+as\s*\(/g)].map(([, name]) => name);
  const allowed = new Set([...AI_QUERY_ALLOWED_TABLES, ...defined]);
  // There are more ways to name a table than to look for: no other one's name may stand anywhere.
  const hidden = new Set(tables.map((name) => name.toLowerCase()));
  for (const name of AI_QUERY_ALLOWED_TABLES) hidden.delete(name);
  return (
    tablesRead(text).find((name) => !allowed.has(name)) ??
    text.match(/\w+/g)?.find((word) => hidden.has(word) || /^(?:sqlite_|pragma_|dbstat$)/.test(word))
  );
}

/** Stands for what was cut out of a query, letter for letter. */
const CUT = '\0';
const cut = (text: string) => CUT.repeat(text.length);

/** The names after FROM and JOIN, and those in a list after FROM. What is in parentheses is read on its own. */
function tablesRead(text: string): string[] {
  const inner = /\([^()]*\)/.exec(text);
  if (inner) return [...tablesRead(inner[0].slice(1, -1)), ...tablesRead(text.replace(inner[0], cut))];
  const first = [...text.matchAll(/\b(?:from|join)(?:\s+["'`[]?|["'`[])([a-z_]\w*)/g)].map(([, name = '']) => name);
  const lists = text.matchAll(
    /\bfrom\b(.*?)(?=\b(?:where|group|having|order|limit|window|union|intersect|except)\b|$)/gs,
  );
  const listed = [...lists].flatMap(([, list = '']) => list.split(',').slice(1));
  const further = listed.flatMap((item) => /^\s*["'`[]?([a-z_]\w*)(?!\w|\0)/.exec(item)?.[1] ?? []);
  return [...first, ...further];
}

/** Whatever limit a query has elsewhere stays: it belongs to the result. */
function limitRows(sql: string, maxRows: number): string {
  let outer = sql.replace(/'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]/g, cut);
  for (let before = ''; before !== outer; ) [before, outer] = [outer, outer.replace(/\([^()]*\)/g, cut)];
  const limit = /\blimit\s+(\d+)(?=\s+offset\b|$)/i.exec(outer);
  if (limit) {
    const rest = sql.slice(limit.index + limit[0].length);
    return `${sql.slice(0, limit.index)}LIMIT ${Math.min(Number(limit[1]), maxRows)}${rest}`;
  }
  // One that is worked out can be anything. Who runs the query stops reading in time.
  return /\blimit\b/i.test(outer) ? sql : `${sql} LIMIT ${maxRows}`;
}
