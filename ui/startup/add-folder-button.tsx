import AddRounded from '@mui/icons-material/AddRounded';
import Button, { type ButtonProps } from '@mui/material/Button';
import { useFolderChooser } from '../library/folders';
import { useText } from '../locales/use-text';

interface AddFolderButtonProps extends ButtonProps {
  /** Called with the ids of the folders that have come into the library. */
  onAdded?: (ids: number[]) => void;
}

/** Opens the system's folder chooser, which puts the chosen folders into the library. */
export function AddFolderButton({ onAdded, ...button }: AddFolderButtonProps) {
  const text = useText();
  const { isChoosing, chooseFolders } = useFolderChooser();
  const add = async () => {
    const folders = await chooseFolders();
    if (folders.length > 0) onAdded?.(folders.map(({ id }) => id));
  };

  return (
    <Button
      variant="outlined"
      loading={isChoosing}
      loadingPosition="start"
      startIcon={<AddRounded />}
      onClick={() => void add()}
      {...button}
    >
      {text(isChoosing ? 'adding-folder' : 'add-folder')}
    </Button>
  );
}
