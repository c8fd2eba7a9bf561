/*
 * Shows the folders in a `BaseTable` with one menu shared by all rows. A click on a row's button
 * stores that folder and the button in `menu`, which opens the menu at that place; choosing an
 * item passes the stored folder to the parent's callback and closes it. Selection and search text
 * belong to the parent and are only handed on.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import ListItemIcon from '@mui/material/ListItemIcon';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { styled } from '@mui/material/styles';
import { useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { BaseTable } from '../../kit/table/base-table';
import type { RowSelection } from '../../kit/table/row-selection';
import { useText } from '../../locales/use-text';
import { buildFolderColumns } from './folder-columns';
import type { FolderRow } from './use-folder-rows';

interface FolderTableProps {
  folders: FolderRow[];
  searchQuery: string;
  isScanning: boolean;
  selection: RowSelection;
  onSelectionChange: (selection: RowSelection) => void;
  onRescan: (folderId: number) => void;
  onRemove: (folder: FolderRow) => void;
}

export function FolderTable({ folders, isScanning, selection, onSelectionChange, ...props }: FolderTableProps) {
  const text = useText();
  const intl = useIntl();
  const [menu, setMenu] = useState<{ folder: FolderRow; button: HTMLElement }>();
  // Opening the menu renders this component again, but the columns stay the same objects.
  // `setMenu` never changes its identity, so it is not among the dependencies.
  const columns = useMemo(
    () => buildFolderColumns({ text, intl, isScanning, openMenu: (folder, button) => setMenu({ folder, button }) }),
    [text, intl, isScanning],
  );
  // Closes the menu after any choice. The action receives the folder as it was when the menu
  // opened.
  const choose = (action: (folder: FolderRow) => void) => {
    if (menu) action(menu.folder);
    setMenu(undefined);
  };

  // Rescanning is disabled during a scan, while removing a folder stays possible.
  return (
    <Cells>
      <BaseTable
        id="folder"
        data={folders}
        columns={columns}
        searchQuery={props.searchQuery}
        rowSelection={selection}
        onRowSelectionChange={onSelectionChange}
      />
      <Menu
        open={menu !== undefined}
        anchorEl={menu?.button}
        onClose={() => setMenu(undefined)}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
        slotProps={{ list: { dense: true } }}
      >
        <MenuItem disabled={isScanning} onClick={() => choose(({ id }) => props.onRescan(id))}>
          <ListItemIcon>
            <RefreshRounded fontSize="small" />
          </ListItemIcon>
          {text('folder.rescan')}
        </MenuItem>
        <MenuItem sx={{ color: 'error.dark' }} onClick={() => choose(props.onRemove)}>
          <ListItemIcon>
            <DeleteOutlineRounded fontSize="small" color="error" />
          </ListItemIcon>
          {text('folder.remove')}
        </MenuItem>
      </Menu>
    </Cells>
  );
}

/**
 * With `display: contents` the wrapper makes no box of its own, so the table is laid out as if it
 * stood directly in the parent, yet the warning icons can be styled from here.
 */
const Cells = styled('div')(({ theme }) => ({
  display: 'contents',
  '& .folder-warning': { marginInlineEnd: 6, color: theme.palette.warning.main },
}));
