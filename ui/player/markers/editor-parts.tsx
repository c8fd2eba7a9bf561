/*
 * Draws the top and bottom rows of a marker editor and makes the key handler that lets Enter save
 * from a text field. The title row ends in a close button; the action row starts with the delete
 * button and puts its children after it. No state is held here: what a press does is up to the
 * callbacks passed in.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { KeyboardEvent, ReactNode } from 'react';
import { useText } from '../../locales/use-text';

interface EditorTitleProps {
  children: ReactNode;
  closeLabel: string;
  onClose: () => void;
}

export function EditorTitle({ children, closeLabel, onClose }: EditorTitleProps) {
  return (
    <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
      <Typography variant="h6" component="h2">
        {children}
      </Typography>
      <IconButton size="small" aria-label={closeLabel} onClick={onClose} sx={{ margin: -0.5 }}>
        <CloseRounded fontSize="small" />
      </IconButton>
    </Stack>
  );
}

interface EditorActionsProps {
  onDelete: () => void;
  /**
   * Disables the delete button alone. The children learn nothing of it, so whoever passes them
   * must disable them where needed.
   */
  isLocked?: boolean;
  /** The buttons that close the editor. */
  children: ReactNode;
}

export function EditorActions({ onDelete, isLocked, children }: EditorActionsProps) {
  const text = useText();
  return (
    <Stack direction="row" spacing={1} sx={{ marginTop: 2 }}>
      <Button
        size="small"
        color="error"
        startIcon={<DeleteOutlineRounded />}
        disabled={isLocked}
        onClick={onDelete}
        sx={{ marginRight: 'auto !important' }}
      >
        {text('delete')}
      </Button>
      {children}
    </Stack>
  );
}

/** Enter in the name's field. It must not go on to the button that gets the focus back, which would open the editor again. */
export function saveOnEnter(save: () => void) {
  return (event: KeyboardEvent) => {
    // While an input method is composing, Enter accepts the composed text, so it must not save a
    // half-written name.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    save();
  };
}
