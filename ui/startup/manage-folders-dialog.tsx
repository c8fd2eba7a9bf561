import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useEffect, useState } from 'react';
import type { FolderInfo } from '../../common/library';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';
import { loadFolders, removeFolder } from './folders';

interface ManageFoldersDialogProps {
  open: boolean;
  onClose: () => void;
  onFolderAdded: () => void;
}

export function ManageFoldersDialog({ open, onClose, onFolderAdded }: ManageFoldersDialogProps) {
  const text = useText();
  const [folders, setFolders] = useState<FolderInfo[]>();
  const [removing, setRemoving] = useState<ReadonlySet<number>>(new Set());

  useEffect(() => {
    if (open) void loadFolders(setFolders);
  }, [open]);

  const remove = async (id: number) => {
    setRemoving((others) => new Set(others).add(id));
    await removeFolder(id);
    await loadFolders(setFolders);
    setRemoving((others) => new Set([...others].filter((other) => other !== id)));
  };

  return (
    <Dialog open={open} onClose={onClose} maxWidth="sm" fullWidth>
      <DialogTitle>{text('manage-folders')}</DialogTitle>
      <DialogContent>
        {folders?.length === 0 && <DialogContentText>{text('no-folders')}</DialogContentText>}
        {folders && folders.length > 0 && (
          <FolderList folders={folders} maxHeight={360} onRemove={(id) => void remove(id)} removing={removing} />
        )}
      </DialogContent>
      <DialogActions sx={{ justifyContent: 'space-between', padding: '8px 24px 20px' }}>
        <AddFolderButton
          onAdded={() => {
            onFolderAdded();
            onClose();
          }}
        />
        <Button onClick={onClose}>{text('close')}</Button>
      </DialogActions>
    </Dialog>
  );
}
