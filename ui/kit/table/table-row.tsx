/*
 * Draws one row of a table, and the copy of a row that is shown during a drag. Row puts its states
 * into data attributes for the styles to pick up, and gives each column's cell function the item
 * and a small object with the row's state and its toggles. RowCopy runs the same Row in a scroll
 * box of its own, with all states off and toggles that do nothing.
 */
import { memo, type ReactNode, type Ref } from 'react';
import type { CellValue, ShownColumn, TableItem, TableRow } from './columns';
import { TableScroller } from './table-style';

interface RowProps<Item extends TableItem> {
  domId: string;
  item: Item;
  /**
   * Counts from 0. For aria-rowindex the header is row 1, so index 0 becomes 2.
   */
  index: number;
  columns: readonly ShownColumn<Item>[];
  isExpanded: boolean;
  isSelected: boolean;
  isHighlighted: boolean;
  isCurrent: boolean;
  /** The row is on its way to another place, or where one that is dragged would go. */
  dragState?: 'dragged' | 'above' | 'below';
  /**
   * Takes the id, so that all rows can share one function and memo can skip those that did not
   * change.
   */
  toggleExpanded: (id: string) => void;
  toggleSelected: (id: string) => void;
  expansionContent?: (item: Item) => ReactNode;
  /** Measures the row, where rows differ in height. */
  ref?: Ref<HTMLTableRowElement>;
}

/** One row, of plain elements: hundreds of cells come and go in a second of scrolling. */
export const Row = memo(function Row<Item extends TableItem>(props: RowProps<Item>) {
  const { item, index, columns, isExpanded, isSelected, isHighlighted, isCurrent, dragState, expansionContent, ref } =
    props;
  const id = String(item.id);
  const row: TableRow = {
    index,
    isExpanded,
    isSelected,
    toggleExpanded: () => props.toggleExpanded(id),
    toggleSelected: () => props.toggleSelected(id),
  };

  // The styles ask only whether an attribute is there, and React would write false as the text
  // "false", which still matches. Hence `|| undefined`, which leaves the attribute out. The
  // expansion is one more cell of the same row; its grid column spans the full width, which puts
  // it on a line below the others.
  return (
    <tr
      ref={ref}
      id={props.domId}
      data-index={index}
      data-highlighted={isHighlighted || undefined}
      data-current={isCurrent || undefined}
      data-drag={dragState}
      aria-rowindex={index + 2}
      aria-selected={isSelected || undefined}
    >
      {columns.map((column) => (
        <td
          key={column.id}
          data-align={column.align}
          data-pinned={column.pinned}
          style={column.inset ? { right: column.inset } : undefined}
        >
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

/**
 * `??` keeps a 0 as 0, where `||` would turn it into a dash. A column with neither `cell` nor
 * `value` gets the dash too.
 */
const textOf = (value: CellValue) => (value === '' ? '-' : (value ?? '-'));

const nothing = () => {};

/** A row that follows the pointer, beside the table. */
export function RowCopy<Item extends TableItem>(row: Pick<RowProps<Item>, 'item' | 'index' | 'columns'>) {
  // The styles reach a row only through table and tbody, so the copy needs both. Its column widths
  // and height are CSS variables that must be set further up.
  return (
    <TableScroller data-copy>
      <table role="presentation">
        <tbody>
          <Row
            {...row}
            domId=""
            isExpanded={false}
            isSelected={false}
            isHighlighted={false}
            isCurrent={false}
            toggleExpanded={nothing}
            toggleSelected={nothing}
          />
        </tbody>
      </table>
    </TableScroller>
  );
}
