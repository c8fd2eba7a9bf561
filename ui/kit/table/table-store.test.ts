import { beforeEach, expect, it, vi } from 'vitest';
import type { ColumnSettings } from './columns';
import { useTableStore } from './table-store';

vi.hoisted(() => vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} }));

const COLUMNS: ColumnSettings[] = [
  { id: 'preview', size: 50, enableResizing: false },
  { id: 'title', size: 250 },
  { id: 'bpm' },
  { id: 'comment', defaultVisible: false },
];

const { initialize, setColumnOrder, setColumnSizing, setColumnVisibility, setSorting, toggleHeaderVisibility } =
  useTableStore.getState();
const table = () => useTableStore.getState().tables.music;

beforeEach(() => {
  useTableStore.setState({ tables: {} });
  initialize('music', COLUMNS);
});

it('starts with the columns as they are declared', () => {
  expect(table()).toEqual({
    columnOrder: ['preview', 'title', 'bpm', 'comment'],
    columnVisibility: { preview: true, title: true, bpm: true, comment: false },
    columnSizing: { title: 250, bpm: 80, comment: 80 },
    sorting: [],
    columnPinning: { left: ['preview'], right: ['actions'] },
    collapsedHeaders: {},
  });
});

it('fits what the user made of the columns to those of a new version', () => {
  setColumnOrder('music', ['preview', 'comment', 'bpm', 'title']);
  setColumnSizing('music', { title: 300, bpm: 80, comment: 81 });
  setColumnVisibility('music', 'title', false);
  setSorting('music', [{ id: 'bpm', desc: true }]);
  toggleHeaderVisibility('music', 'FILTER');

  const [preview, title, bpm] = COLUMNS as [ColumnSettings, ColumnSettings, ColumnSettings];
  initialize('music', [preview, { id: 'year', defaultVisible: false }, title, { ...bpm, size: 120 }]);

  expect(table()).toMatchObject({
    columnOrder: ['preview', 'year', 'bpm', 'title'],
    columnVisibility: { preview: true, year: false, title: false, bpm: true },
    columnSizing: { title: 300, bpm: 120 },
    sorting: [{ id: 'bpm', desc: true }],
    collapsedHeaders: {},
  });
});

it('leaves a saved state that fits untouched', () => {
  const before = table();
  initialize('music', COLUMNS);
  expect(table()).toBe(before);
});
