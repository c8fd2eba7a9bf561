/*
 * Shows a menu at a given point, from which the user hides the column it was opened on, brings
 * back hidden ones or resets the table. It holds no state: the menu is open as long as there is a
 * place, and each choice first reports itself and then calls onClose, upon which the owner has to
 * clear the place.
 */
import RestartAlt from '@mui/icons-material/RestartAlt';
import Visibility from '@mui/icons-material/Visibility';
import VisibilityOff from '@mui/icons-material/VisibilityOff';
import Divider from '@mui/material/Divider';
import ListItemIcon from '@mui/material/ListItemIcon';
import ListItemText from '@mui/material/ListItemText';
import ListSubheader from '@mui/material/ListSubheader';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useText } from '../../locales/use-text';
import { SEARCH_HELPER_ID, type TableColumn } from './columns';

export interface ColumnMenuPlace {
  columnId: string;
  /**
   * Both are pixels from the corner of the viewport, as anchorPosition expects.
   */
  left: number;
  top: number;
}

interface ColumnMenuProps<Item> {
  place: ColumnMenuPlace | undefined;
  columns: readonly TableColumn<Item>[];
  visibility: Readonly<Record<string, boolean>>;
  onClose(): void;
  onShow(columnId: string, visible: boolean): void;
  onReset(): void;
}

/**
 * A header that is empty or drawn by a function gives no text to list, so the id stands in.
 */
const nameOf = <Item,>({ header, id }: TableColumn<Item>) => (typeof header === 'string' && header ? header : id);

export function ColumnMenu<Item>({ place, columns, visibility, onClose, onShow, onReset }: ColumnMenuProps<Item>) {
  const text = useText();
  // Undefined without a place or with an unknown id; the entry for hiding is then disabled.
  const column = columns.find(({ id }) => id === place?.columnId);
  // Only an explicit false counts as hidden, so a column without an entry is not offered. The
  // search helper is left out, as it is not meant to be seen. Sorting works on the array that
  // filter made and leaves the prop's order alone.
  const hidden = columns
    .filter(({ id }) => id !== SEARCH_HELPER_ID && visibility[id] === false)
    .sort((one, other) => nameOf(one).localeCompare(nameOf(other)));
  const choose = (act: () => void) => () => {
    act();
    onClose();
  };

  return (
    <Menu
      open={place !== undefined}
      onClose={onClose}
      anchorReference="anchorPosition"
      anchorPosition={place && { left: place.left, top: place.top }}
      onContextMenu={(event) => {
        // A right click while the menu is open closes it and keeps the browser's own menu away.
        event.preventDefault();
        onClose();
      }}
      slotProps={{ list: { dense: true } }}
    >
      <MenuItem disabled={!column || column.disableHide} onClick={choose(() => column && onShow(column.id, false))}>
        <ListItemIcon>
          <VisibilityOff fontSize="small" />
        </ListItemIcon>
        <ListItemText>{text('hide-column')}</ListItemText>
      </MenuItem>
      {hidden.length > 0 && <Divider />}
      {hidden.length > 0 && (
        <ListSubheader
          role="presentation"
          sx={{ display: 'flex', alignItems: 'center', fontSize: '0.75rem', lineHeight: '32px' }}
        >
          <ListItemIcon sx={{ minWidth: 36 }}>
            <Visibility fontSize="small" />
          </ListItemIcon>
          {text('hidden-columns')}
        </ListSubheader>
      )}
      {hidden.map((other) => (
        <MenuItem key={other.id} onClick={choose(() => onShow(other.id, true))}>
          <ListItemText inset>{nameOf(other)}</ListItemText>
        </MenuItem>
      ))}
      <Divider />
      <MenuItem onClick={choose(onReset)}>
        <ListItemIcon>
          <RestartAlt fontSize="small" />
        </ListItemIcon>
        <ListItemText>{text('reset-table')}</ListItemText>
      </MenuItem>
    </Menu>
  );
}
