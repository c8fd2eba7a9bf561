import { memo, type ReactNode, type Ref } from 'react';
import type { CellValue, TableColumn, TableItem, TableRow } from './columns';

interface RowProps<Item extends TableItem> {
  domId: string;
  item: Item;
  index: number;
  columns: readonly TableColumn<Item>[];
  isExpanded: boolean;
  isSelected: boolean;
  isHighlighted: boolean;
  isCurrent: boolean;
  toggleExpanded: (id: string) => void;
  toggleSelected: (id: string) => void;
  expansionContent?: (item: Item) => ReactNode;
  /** Measures the row, where rows differ in height. */
  ref?: Ref<HTMLTableRowElement>;
}

/** One row, of plain elements: hundreds of cells come and go in a second of scrolling. */
export const Row = memo(function Row<Item extends TableItem>(props: RowProps<Item>) {
  const { item, index, columns, isExpanded, isSelected, isHighlighted, isCurrent, expansionContent, ref } = props;
  const id = String(item.id);
  const row: TableRow = {
    index,
    isExpanded,
    isSelected,
    toggleExpanded: () => props.toggleExpanded(id),
    toggleSelected: () => props.toggleSelected(id),
  };

  return (
    <tr
      ref={ref}
      id={props.domId}
      data-index={index}
      data-highlighted={isHighlighted || undefined}
      data-current={isCurrent || undefined}
      aria-rowindex={index + 2}
      aria-selected={isSelected || undefined}
    >
      {columns.map((column) => (
        <td key={column.id} data-align={column.align} data-pinned={column.pinned}>
          {column.cell ? column.cell(item, row) : textOf(column.value?.(item))}
        </td>
      ))}
      {isExpanded && expansionContent && (
        <td className="expansion-panel" colSpan={columns.length} data-no-row-click>
          {expansionContent(item)}
        </td>
      )}
    </tr>
  );
}) as <Item extends TableItem>(props: RowProps<Item>) => ReactNode;

const textOf = (value: CellValue) => (value === '' ? '-' : (value ?? '-'));
