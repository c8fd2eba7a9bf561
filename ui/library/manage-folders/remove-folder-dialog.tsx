import Typography from '@mui/material/Typography';
import type { FolderInfo } from '../../../common/library';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { removeFolder } from '../folders';

interface RemoveFolderDialogProps {
  /** Missing while nothing is asked. */
  folder: FolderInfo | undefined;
  onClose: () => void;
}

/** Asks before a folder leaves the library: what only the library knows of its tracks does not come back with it. */
export function RemoveFolderDialog({ folder, onClose }: RemoveFolderDialogProps) {
  const text = useText();
  return (
    <ConfirmDialog
      open={folder !== undefined}
      title={text('folder.remove')}
      confirmLabel={text('folder.remove')}
      content={
        <>
          <Typography>{text('folder.remove.explanation')}</Typography>
          <Typography color="primary" sx={{ fontWeight: 'bold', overflowWrap: 'anywhere', marginBlock: 1 }}>
            {folder?.path}
          </Typography>
          <Typography>{text('folder.remove.lost')}</Typography>
        </>
      }
      onClose={onClose}
      onConfirm={() => {
        if (folder) {
          analytics.logFolderDelete(folder.id);
          void removeFolder(folder.id);
        }
        onClose();
      }}
    />
  );
}
