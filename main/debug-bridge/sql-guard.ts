const READ_ONLY_PRAGMAS = new Set([
  'table_info',
  'table_xinfo',
  'index_list',
  'index_info',
  'index_xinfo',
  'foreign_key_list',
  'database_list',
  'compile_options',
  'collation_list',
  'function_list',
  'module_list',
  'pragma_list',
]);

/**
 * Why a statement is refused by its text; none when it may pass. SQLite has the last word on what writes, so this only
 * gives an early and plain answer, and keeps the settings of the connection as they are.
 */
export function validateSql(sql: string): string | undefined {
  const text = sql.trim();
  if (/^PRAGMA/i.test(text)) return validatePragma(text);
  if (/^(SELECT|EXPLAIN|WITH)/i.test(text)) return undefined;
  return 'Only SELECT, WITH ... SELECT, EXPLAIN, and read-only PRAGMA statements are allowed';
}

function validatePragma(text: string): string | undefined {
  if (text.includes('=')) return 'Only read-only PRAGMA statements are allowed';
  const name = /^PRAGMA\s+["`[]?([a-z_]\w*)/i.exec(text)?.[1]?.toLowerCase();
  if (!name) return 'Invalid PRAGMA statement';
  return READ_ONLY_PRAGMAS.has(name) ? undefined : `PRAGMA ${name} is not allowed`;
}
