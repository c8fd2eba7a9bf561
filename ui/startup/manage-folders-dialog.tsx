import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useCallback, useEffect, useState } from 'react';
import type { FolderInfo } from '../../common/library';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';

interface ManageFoldersDialogProps {
  open: boolean;
  onClose: () => void;
  onFolderAdded: () => void;
}

export function ManageFoldersDialog({ open, onClose, onFolderAdded }: ManageFoldersDialogProps) {
  const text = useText();
  const [folders, setFolders] = useState<FolderInfo[]>([]);
  const [removing, setRemoving] = useState<ReadonlySet<number>>(new Set());

  const load = useCallback(async () => {
    try {
      setFolders((await globalThis.RendererBridge?.ipc.invoke('folder:getAll')) ?? []);
    } catch (error) {
      console.error('[ManageFoldersDialog] Failed to load folders:', error);
    }
  }, []);
  useEffect(() => {
    if (open) void load();
  }, [open, load]);

  const remove = async (id: number) => {
    setRemoving((others) => new Set(others).add(id));
    try {
      const isRemoved = await globalThis.RendererBridge?.ipc.invoke('folder:remove', id);
      if (!isRemoved) console.error('[ManageFoldersDialog] Failed to remove folder:', id);
    } catch (error) {
      console.error('[ManageFoldersDialog] Failed to remove folder:', error);
    }
    // The library knows best whether the folder is gone.
    await load();
    setRemoving((others) => new Set([...others].filter((other) => other !== id)));
  };

  return (
    <Dialog open={open} onClose={onClose} maxWidth="sm" fullWidth>
      <DialogTitle>{text('manage-folders')}</DialogTitle>
      <DialogContent>
        {folders.length > 0 ? (
          <FolderList folders={folders} maxHeight={360} onRemove={(id) => void remove(id)} removing={removing} />
        ) : (
          <DialogContentText>{text('no-folders')}</DialogContentText>
        )}
      </DialogContent>
      <DialogActions sx={{ justifyContent: 'space-between', padding: 2 }}>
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
