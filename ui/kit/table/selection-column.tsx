import Checkbox from '@mui/material/Checkbox';
import { CONTROL_COLUMN, type TableColumn } from './columns';

/** The boxes with which rows are selected, and in the header the one for all rows shown. */
export function createSelectionColumn<Item>(label: string): TableColumn<Item> {
  return {
    ...CONTROL_COLUMN,
    id: 'selection',
    header: (head) => (
      <Checkbox
        checked={head.isEverySelected}
        indeterminate={head.isSomeSelected}
        onChange={head.toggleEverySelected}
        slotProps={{ input: { 'aria-label': label } }}
      />
    ),
    cell: (_item, row) => (
      <Checkbox
        checked={row.isSelected}
        onChange={row.toggleSelected}
        slotProps={{ input: { 'aria-label': label, tabIndex: -1 } }}
      />
    ),
    size: 44,
    pinned: 'left',
  };
}
