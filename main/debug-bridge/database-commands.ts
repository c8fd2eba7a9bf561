/*
 * Answers the bridge's questions about the library: rows of a free statement, the list of tables,
 * the shape of one table. Each command refuses bad parameters before it touches the database, then
 * does its work inside `answerOrRaise`, which gives the engine's errors a code. Free SQL is
 * checked twice, first as text by `validateSql` and then, once compiled, by the engine's own view
 * of whether it writes.
 */
import { messageOf } from '../../common/failures';
import { AppDataSource } from '../database/data-source';
import { type Command, CommandError, invalidParams, toLimit } from './command';
import { validateSql } from './sql-guard';

/**
 * SQL cannot bind a table's name as a parameter, so names are put into the text and must fit this
 * pattern first.
 */
const TABLE_NAME = /^[a-z_]\w*$/i;

export const databaseCommands: Record<string, Command> = {
  query({ sql, params = [], limit }) {
    if (typeof sql !== 'string' || !sql) throw invalidParams('sql parameter is required and must be a string');
    const refusal = validateSql(sql);
    if (refusal) throw new CommandError('SQL_VALIDATION', refusal);
    if (!Array.isArray(params)) throw invalidParams('params parameter must be an array when provided');
    return answerOrRaise(() => readRows(sql, params, toLimit(limit, 100, 1000)));
  },

  listTables({ include_row_counts: withCounts }) {
    return answerOrRaise(() => {
      const tables = AppDataSource.query<{ name: string }>(
        "SELECT name FROM sqlite_master WHERE type='table' ORDER BY name",
      );
      if (withCounts !== true) return tables;
      // A name that does not fit the pattern is not counted; its -1 tells it from an empty table,
      // which has 0.
      return tables.map(({ name }) => ({ name, rowCount: TABLE_NAME.test(name) ? countRows(name) : -1 }));
    });
  },

  describeTable({ table }) {
    if (typeof table !== 'string' || !table) throw invalidParams('table parameter is required and must be a string');
    if (!TABLE_NAME.test(table)) throw invalidParams('Invalid table name');
    return answerOrRaise(() => ({
      columns: AppDataSource.query(`PRAGMA table_info("${table}")`),
      indexes: AppDataSource.query(`PRAGMA index_list("${table}")`),
    }));
  },
};

/** Steps through the rows and stops at the limit, whatever the statement itself would yield. */
function readRows(sql: string, params: unknown[], limit: number) {
  const statement = AppDataSource.handle.prepare<unknown[]>(sql);
  // The engine knows this once the statement is compiled, and nothing has run by then.
  if (!statement.readonly) {
    throw new CommandError(
      'SQL_VALIDATION',
      'Only read-only statements are allowed; this query modifies the database.',
    );
  }
  const rows: unknown[] = [];
  for (const row of statement.iterate(...params)) {
    // One row beyond the limit is fetched but not kept: with limit 2, a third row proves that the
    // answer is cut, while exactly two rows end the loop and count as complete. Leaving the loop
    // also closes the iterator.
    if (rows.length === limit) return { rows, count: limit, truncated: true, limit };
    rows.push(row);
  }
  return { rows, count: rows.length, truncated: false, limit };
}

function countRows(table: string): number {
  return AppDataSource.query<{ count: number }>(`SELECT COUNT(*) AS count FROM "${table}"`)[0]?.count ?? 0;
}

function answerOrRaise<Answer>(work: () => Answer): Answer {
  try {
    return work();
  } catch (error) {
    // A refusal from `readRows` keeps its own code instead of becoming a QUERY_ERROR.
    throw error instanceof CommandError ? error : new CommandError('QUERY_ERROR', messageOf(error));
  }
}
