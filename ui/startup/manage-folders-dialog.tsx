/*
 * Lets the user add and remove folders in a dialog while the caller decides whether it is open.
 * Choosing a folder to remove changes nothing yet: it is kept in state and handed to
 * RemoveFolderDialog, and clearing it leaves this dialog open.
 */
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import { useState } from 'react';
import type { FolderInfo } from '../../common/library';
import { RemoveFolderDialog } from '../library/manage-folders/remove-folder-dialog';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';

interface ManageFoldersDialogProps {
  open: boolean;
  onClose: () => void;
  /**
   * Called for additions alone; a removal is not passed on to the caller.
   */
  onFolderAdded: () => void;
}

export function ManageFoldersDialog({ open, onClose, onFolderAdded }: ManageFoldersDialogProps) {
  const text = useText();
  // Undefined while no removal is being asked about.
  const [removed, setRemoved] = useState<FolderInfo>();

  return (
    <Dialog open={open} onClose={onClose} maxWidth="sm" fullWidth>
      <DialogTitle>{text('manage-folders')}</DialogTitle>
      <DialogContent>
        <FolderList maxHeight={360} emptyMessage={text('no-folders')} onRemove={setRemoved} />
        <RemoveFolderDialog folder={removed} onClose={() => setRemoved(undefined)} />
      </DialogContent>
      <DialogActions sx={{ justifyContent: 'space-between', padding: '8px 24px 20px' }}>
        <AddFolderButton
          onAdded={() => {
            // The caller hears of the folder before the dialog closes. StartupProgressView uses
            // this to note that a scan is still due.
            onFolderAdded();
            onClose();
          }}
        />
        <Button size="small" color="secondary" onClick={onClose}>
          {text('close')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
