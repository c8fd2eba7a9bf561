/*
 * Builds the columns of the folder table: selection, path, track count, last update and a menu
 * button. The cells turn the state of a `FolderRow` into text or icons and keep nothing
 * themselves. The caller supplies the translations, the scanning flag and `openMenu`, and has to
 * build the columns again when the texts or the flag change, because the cells close over them.
 */
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import CircularProgress from '@mui/material/CircularProgress';
import type { IntlShape } from 'react-intl';
import { CellButton } from '../../kit/table/cell-button';
import { CellIcon } from '../../kit/table/cell-icon';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { createSelectionColumn } from '../../kit/table/selection-column';
import { compareNumeric } from '../../kit/table/sorting';
import { formatDateTime } from '../../kit/values/format-date';
import type { Text } from '../../locales/use-text';
import { tellUnreadable } from '../folders';
import type { FolderRow } from './use-folder-rows';

interface FolderTable {
  text: Text;
  intl: IntlShape;
  isScanning: boolean;
  openMenu: (folder: FolderRow, button: HTMLElement) => void;
}

export function buildFolderColumns({ text, intl, isScanning, openMenu }: FolderTable): TableColumn<FolderRow>[] {
  // The first match wins, so a folder that is both on an absent drive and missing is reported as
  // 'drive-not-found'. Being read-only comes last and is mentioned only when nothing worse
  // applies. Undefined means no warning.
  const warningOf = (folder: FolderRow) => {
    const { isVolumeOnline, isWritable, isMissing, isUnreadable, isReplaced } = folder;
    if (isReplaced) return text('folder.replaced');
    if (!isVolumeOnline) return text('drive-not-found');
    if (isMissing) return text('folder.missing');
    if (isUnreadable) return tellUnreadable(folder, text);
    return isWritable ? undefined : text('folder.read-only');
  };

  return [
    createSelectionColumn(text('folder.select')),
    {
      id: 'path',
      header: text('folder.location'),
      size: 300,
      disableHide: true,
      value: ({ path }) => path,
      cell: (folder) => {
        const warning = warningOf(folder);
        // The tooltip shows the warning if there is one, else the full path.
        return (
          <span title={warning ?? folder.path}>
            {warning && (
              <span role="img" aria-label={warning} className="folder-warning">
                <CellIcon name="warning" />
              </span>
            )}
            {folder.path}
          </span>
        );
      },
    },
    {
      id: 'trackCount',
      header: text('folder.tracks'),
      size: 120,
      align: 'end',
      sort: compareNumeric,
      value: ({ trackCount }) => trackCount,
      // Three cases must stay apart: undefined shows a spinner, null a dash, and 0 is a real count
      // that is printed. A plain truth test would mix them up.
      cell: ({ trackCount }) =>
        trackCount === undefined ? (
          <CircularProgress size={14} />
        ) : trackCount === null ? (
          '-'
        ) : (
          intl.formatNumber(trackCount)
        ),
    },
    {
      id: 'lastUpdated',
      header: text('last-updated'),
      size: 180,
      value: ({ lastUpdated }) => lastUpdated,
      cell: ({ lastUpdated, trackCount }) => {
        // One flag serves the whole table, so every row shows this during a scan, whatever its own
        // date.
        if (isScanning) return text('folder.scanning');
        if (lastUpdated) return formatDateTime(lastUpdated, 'short');
        // Whoever chose the wrong folder would scan it again and again.
        return text(trackCount === 0 ? 'folder.no-music' : 'folder.not-scanned');
      },
    },
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 100,
      align: 'end',
      pinned: 'right',
      // `currentTarget` is the button even when the click lands on the icon inside, so the menu is
      // anchored to the button.
      cell: (folder) => (
        <CellButton
          title={text('folder.menu', { path: folder.path })}
          aria-haspopup="menu"
          onClick={(event) => openMenu(folder, event.currentTarget)}
        >
          <MoreVertRounded className="cell-icon" />
        </CellButton>
      ),
    },
  ];
}
