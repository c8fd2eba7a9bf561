import AddRounded from '@mui/icons-material/AddRounded';
import Button, { type ButtonProps } from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useState } from 'react';
import { useText } from '../locales/use-text';

interface AddFolderButtonProps extends ButtonProps {
  /** Called when folders have come into the library. */
  onAdded: () => void;
}

/** Opens the system's folder chooser, which puts the chosen folders into the library. */
export function AddFolderButton({ onAdded, ...button }: AddFolderButtonProps) {
  const text = useText();
  const [isOpen, setIsOpen] = useState(false);

  const choose = async () => {
    setIsOpen(true);
    try {
      const folders = await globalThis.RendererBridge?.ipc.invoke('folder:showDialog');
      if (folders?.length) onAdded();
    } catch (error) {
      console.error('[StartupOverlay] Failed to add folder:', error);
    }
    setIsOpen(false);
  };

  return (
    <Button
      variant="outlined"
      startIcon={isOpen ? <CircularProgress size={16} /> : <AddRounded />}
      disabled={isOpen}
      onClick={() => void choose()}
      {...button}
    >
      {text(isOpen ? 'adding-folder' : 'add-folder')}
    </Button>
  );
}
