/*
 * Compares the typed Drizzle tables with the schema that the migrations build in a test database.
 * Both sides are reduced to one form, column name to a short phrase, so plain equality reveals a
 * column that is missing, surplus, or different in key, null rule or presence of a default. Column
 * types and the default values themselves are not compared.
 */
import { getTableConfig, type SQLiteTable } from 'drizzle-orm/sqlite-core';
import { afterAll, expect, it } from 'vitest';
import { openTestDatabase } from '../testing';

const database = openTestDatabase();
afterAll(() => database.close());

/**
 * Loaded eagerly because the test names below are made from the tables while tests are collected.
 * Each runtime export of a matched module is taken for a table.
 */
const modules = import.meta.glob<Record<string, SQLiteTable>>(['./*.ts', '!./columns.ts', '!./*.test.ts'], {
  eager: true,
});
const tables = Object.values(modules).flatMap((module) => Object.values(module));

/** Each column with what a new row must give for it. */
type Columns = Record<string, string>;

/**
 * Being a key hides the rest: Drizzle marks a primary column as not null, while SQLite reports
 * that only where the schema spells it out.
 */
const demand = (isKey: boolean, isRequired: boolean, hasDefault: boolean) =>
  isKey ? 'key' : `${isRequired ? 'required' : 'optional'}${hasDefault ? ', with a default' : ''}`;

function typedColumns(name: string): Columns {
  // Two typed tables may share one stored table, as `tracks` and `trackWaveforms` do; their
  // columns are merged before comparing.
  const typed = tables.map(getTableConfig).filter((table) => table.name === name);
  return Object.fromEntries(
    typed.flatMap(({ columns, primaryKeys }) => {
      // Keys declared for the whole table, as in `dj_sessions`, do not set `primary` on their
      // columns.
      const keys = new Set(primaryKeys.flatMap((key) => key.columns));
      return columns.map((column) => [
        column.name,
        demand(column.primary || keys.has(column), column.notNull, column.hasDefault),
      ]);
    }),
  );
}

function storedColumns(table: string): Columns {
  const columns = database.query<{ name: string; pk: number; notnull: number; dflt_value: string | null }>(
    'SELECT * FROM pragma_table_info(?)',
    [table],
  );
  // `pk` is the place within the key, so the second column of a two-part key has 2. An explicit
  // DEFAULT NULL counts as no default.
  return Object.fromEntries(
    columns.map(({ name, pk, notnull, dflt_value }) => [
      name,
      demand(pk > 0, notnull === 1, dflt_value !== null && dflt_value !== 'NULL'),
    ]),
  );
}

it.each([...new Set(tables.map((table) => getTableConfig(table).name))])('%s is typed as it is stored', (name) => {
  expect(typedColumns(name)).toEqual(storedColumns(name));
});

// Finds stored tables that nobody typed, which the test above cannot see. The type filter leaves
// out views, virtual tables and their shadow tables.
it('every table is typed', () => {
  const stored = database.query<{ name: string }>(
    `SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'table'
     AND name NOT LIKE 'sqlite_%' AND name <> 'migrations'`,
  );
  expect(new Set(tables.map((table) => getTableConfig(table).name))).toEqual(new Set(stored.map(({ name }) => name)));
});
