/*
 * Tests how the column settings of a table survive a reload. A map plays the browser's storage,
 * and each call of openStore plays a page load, so a test that opens the store twice sees in the
 * second what the first one saved.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ColumnSettings } from './columns';

const stored = new Map<string, string>();
const COLUMNS: ColumnSettings[] = [
  { id: 'preview', size: 50, enableResizing: false },
  { id: 'title', size: 250 },
  { id: 'bpm' },
  { id: 'comment', defaultVisible: false },
];
/**
 * preview has no width because it cannot be resized; bpm and comment declare none and get 80. The
 * hidden comment keeps its place in the order.
 */
const FRESH = {
  columnOrder: ['preview', 'title', 'bpm', 'comment'],
  columnVisibility: { preview: true, title: true, bpm: true, comment: false },
  columnSizing: { title: 250, bpm: 80, comment: 80 },
  sorting: [],
  collapsedHeaders: {},
};

async function openStore() {
  // Makes the import below run the module anew. Otherwise a second opening would get the store
  // still in memory.
  vi.resetModules();
  const { getState } = (await import('./table-store')).useTableStore;
  // The actions can be copied once, but each change replaces `tables`, so the table has to be read
  // afresh.
  return { ...getState(), table: () => getState().tables.music };
}

// Has to come before openStore, since importing the module creates the store.
beforeEach(() => {
  stored.clear();
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  };
  vi.stubGlobal('window', { localStorage });
});

it('starts with the columns as they are declared', async () => {
  const { initialize, table } = await openStore();
  initialize('music', COLUMNS);
  expect(table()).toEqual(FRESH);
});

it('fits what the user made of the columns to those of a new version', async () => {
  const before = await openStore();
  before.initialize('music', COLUMNS);
  before.setColumnOrder('music', ['preview', 'comment', 'bpm', 'title']);
  before.setColumnSizing('music', { title: 300, bpm: 80, comment: 81 });
  before.setColumnVisibility('music', 'title', false);
  before.setSorting('music', [{ id: 'bpm', desc: true }]);
  before.toggleHeaderVisibility('music', 'FILTER');

  const { initialize, table } = await openStore();
  const [preview, title, bpm] = COLUMNS as [ColumnSettings, ColumnSettings, ColumnSettings];
  // Here comment is gone and year is new in second place. The untouched width 80 of bpm gives way
  // to the declared 120, while the chosen 300 of title stays.
  initialize('music', [preview, { id: 'year', defaultVisible: false }, title, { ...bpm, size: 120 }]);
  expect(table()).toMatchObject({
    columnOrder: ['preview', 'year', 'bpm', 'title'],
    columnVisibility: { preview: true, year: false, title: false, bpm: true },
    columnSizing: { title: 300, bpm: 120 },
    sorting: [{ id: 'bpm', desc: true }],
    collapsedHeaders: {},
  });
});

it('leaves a saved state that fits untouched', async () => {
  const { initialize, table } = await openStore();
  initialize('music', COLUMNS);
  const before = table();
  initialize('music', COLUMNS);
  // The very same object, not just an equal one.
  expect(table()).toBe(before);
});

it('fills in what the saved state of an earlier version lacks', async () => {
  const tables = { music: { columnOrder: ['title', 'preview'], columnVisibility: { title: true }, sorting: null } };
  // The version has to be the store's own, or migrate would throw the tables away.
  stored.set('table-store', JSON.stringify({ state: { tables }, version: 1 }));
  const { initialize, table } = await openStore();
  expect(table()?.collapsedHeaders).toEqual({});
  initialize('music', COLUMNS);
  // Fitting adds missing places and visibilities but no widths, so columnSizing stays empty.
  expect(table()).toEqual({ ...FRESH, columnSizing: {}, columnOrder: ['title', 'preview', 'bpm', 'comment'] });
});
