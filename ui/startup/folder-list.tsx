import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { FolderInfo } from '../../common/library';
import { useText } from '../locales/use-text';

interface FolderListProps {
  folders: FolderInfo[];
  maxHeight: number;
  onRemove?: (id: number) => void;
  /** Folders whose removal is on its way. */
  removing?: ReadonlySet<number>;
}

export function FolderList({ folders, maxHeight, onRemove, removing }: FolderListProps) {
  const text = useText();
  return (
    <List disablePadding sx={{ width: '100%', maxHeight, overflowY: 'auto', scrollbarWidth: 'thin' }}>
      {folders.map(({ id, path }) => (
        <ListItem key={id} disableGutters sx={{ gap: 1.5, paddingBlock: 0.5 }}>
          <FolderOpenRounded fontSize="small" sx={{ opacity: 0.6 }} />
          <Typography noWrap title={path} sx={{ flexGrow: 1 }}>
            {path}
          </Typography>
          {onRemove && (
            <Tooltip title={text('remove-folder')}>
              <IconButton
                size="small"
                aria-label={text('remove-folder-path', { path })}
                disabled={removing?.has(id)}
                onClick={() => onRemove(id)}
              >
                {removing?.has(id) ? <CircularProgress size={16} /> : <DeleteOutlineRounded fontSize="inherit" />}
              </IconButton>
            </Tooltip>
          )}
        </ListItem>
      ))}
    </List>
  );
}
