/*
 * Lists the library's folders by path, with a warning under those that cannot be read. The shared
 * folders query supplies them, and a failure, a pending answer or an empty library is dealt with
 * before any row is drawn. Removing a folder is left to the caller, who gets the whole folder
 * back.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import IconButton from '@mui/material/IconButton';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemText from '@mui/material/ListItemText';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { FolderInfo } from '../../common/library';
import { ReadFailure } from '../kit/answers/read-failure';
import { tellUnreadable, useFolders } from '../library/folders';
import { useText } from '../locales/use-text';

interface FolderListProps {
  /**
   * Beyond this height the list scrolls within itself.
   */
  maxHeight: number;
  /** Said when the library has none. */
  emptyMessage?: string;
  /**
   * Without this the rows have no remove button.
   */
  onRemove?: (folder: FolderInfo) => void;
}

/** The folders that the library has already. */
export function FolderList({ maxHeight, emptyMessage, onRemove }: FolderListProps) {
  const text = useText();
  const { data: folders, error, refetch } = useFolders();
  // The error comes first, so it replaces the list even if folders are at hand.
  if (error) return <ReadFailure message={text('folders.failed')} error={error} onRetry={refetch} />;
  // Folders that have not arrived give undefined, for which React draws nothing. Only a list that
  // is known to be empty brings up the message, if the caller gave one.
  if (!folders?.length) return folders && emptyMessage && <Typography>{emptyMessage}</Typography>;

  return (
    <List disablePadding sx={{ width: '100%', maxHeight, overflowY: 'auto', scrollbarWidth: 'thin' }}>
      {folders.map((folder) => (
        <ListItem key={folder.id} disableGutters sx={{ gap: 1.5, paddingBlock: 0.5 }}>
          <FolderOpenRounded fontSize="small" sx={{ opacity: 0.6 }} />
          <ListItemText
            primary={folder.path}
            secondary={folder.isUnreadable && tellUnreadable(folder, text)}
            title={folder.path}
            slotProps={{ primary: { noWrap: true }, secondary: { color: 'warning' } }}
          />
          {onRemove && (
            <Tooltip title={text('remove-folder')}>
              <IconButton
                size="small"
                aria-label={text('remove-folder-path', { path: folder.path })}
                onClick={() => onRemove(folder)}
              >
                <DeleteOutlineRounded fontSize="inherit" />
              </IconButton>
            </Tooltip>
          )}
        </ListItem>
      ))}
    </List>
  );
}
