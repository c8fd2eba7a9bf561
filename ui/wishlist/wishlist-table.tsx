/*
 * Renders the wishlist rows in the shared BaseTable and gives the cells their styles. Most props
 * go straight through to BaseTable; onRemove is held back for the columns, whose source links are
 * wired to the router here. The class names styled below are those that the column cells put on
 * their elements, so the two have to change together.
 */
import { styled } from '@mui/material/styles';
import { type ReactNode, type Ref, useMemo } from 'react';
import { useNavigate } from 'react-router';
import { BaseTable, type TableHandle } from '../kit/table/base-table';
import type { RowSelection } from '../kit/table/row-selection';
import { ink } from '../kit/theme/components/ink';
import { useText } from '../locales/use-text';
import type { Wish } from './use-wishes';
import { buildWishlistColumns } from './wishlist-columns';

interface WishlistTableProps {
  items: Wish[];
  shownIds: ReadonlySet<number> | undefined;
  searchQuery: string;
  rowSelection: RowSelection;
  onRowSelectionChange: (selection: RowSelection) => void;
  onRemove: (id: number) => void;
  tableRef: Ref<TableHandle>;
  expansionContent: (wish: Wish) => ReactNode;
}

export function WishlistTable({ items, onRemove, tableRef, ...table }: WishlistTableProps) {
  const text = useText();
  const navigate = useNavigate();
  // Keeps the same columns between renders. An onRemove that is a new function at each render
  // would have them all built again each time, so callers should pass a stable one.
  const columns = useMemo(
    () => buildWishlistColumns({ text, onRemove, onOpenSource: (route) => void navigate(route) }),
    [text, onRemove, navigate],
  );
  return (
    <Cells className="ignore-page-padding">
      <BaseTable id="wishlist-v4" data={items} columns={columns} fixedRowHeight={44} ref={tableRef} {...table} />
    </Cells>
  );
}

/**
 * The kind bar starts in the divider colour, and only success, warning and info override it; a
 * kind with another colour keeps the divider's.
 */
const Cells = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 auto',
  minHeight: 0,
  '& .kind-bar': {
    display: 'inline-block',
    width: 3,
    height: 26,
    marginInlineEnd: 4,
    borderRadius: 2,
    verticalAlign: 'middle',
    backgroundColor: theme.palette.divider,
    ...Object.fromEntries(
      (['success', 'warning', 'info'] as const).map((color) => [
        `&[data-color=${color}]`,
        { backgroundColor: theme.palette[color].main },
      ]),
    ),
  },
  '& .cell-link': {
    padding: 0,
    border: 0,
    background: 'none',
    font: 'inherit',
    color: ink(theme, 'primary'),
    cursor: 'pointer',
    '&:hover, &:focus-visible': { textDecoration: 'underline' },
  },
}));
