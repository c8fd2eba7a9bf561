/*
 * Asks for a name in a small form whose value, failure and saving state all belong to the caller.
 * Typing goes out through onNameChange and comes back as name, while Enter and the save button
 * both end in the form's submit. The dialog is open for as long as it is mounted, so the caller
 * closes it by no longer rendering it.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import type { ReactNode, SubmitEvent } from 'react';
import { useText } from '../../locales/use-text';

interface NameDialogProps {
  title: string;
  label: string;
  name: string;
  onNameChange: (name: string) => void;
  /** Shown while there is no name. With one the name may stay away, and the hint says what that means. */
  placeholder?: string;
  hint?: string;
  failure?: string;
  isSaving: boolean;
  onSave: () => void;
  onClose: () => void;
  /** Further fields. */
  children?: ReactNode;
}

/** Gives something a name. */
export function NameDialog(props: NameDialogProps) {
  const { title, label, name, onNameChange, placeholder, hint, failure, isSaving, onSave, onClose, children } = props;
  const text = useText();
  // Blanks alone count as no name: "  " can't be saved without a placeholder, but can with one,
  // even an empty one. The trimming serves this check only; the caller gets the name as typed.
  const canSave = !isSaving && (name.trim() !== '' || placeholder !== undefined);
  const save = (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (canSave) onSave();
  };
  return (
    <Dialog open fullWidth maxWidth="xs" onClose={onClose}>
      <form onSubmit={save}>
        <DialogTitle>{title}</DialogTitle>
        <DialogContent>
          <Stack sx={{ gap: 2, paddingTop: 1 }}>
            {failure && <Alert severity="error">{failure}</Alert>}
            <TextField
              autoFocus
              label={label}
              value={name}
              placeholder={placeholder}
              helperText={hint}
              onChange={({ target }) => onNameChange(target.value)}
            />
            {children}
          </Stack>
        </DialogContent>
        <DialogActions>
          <Button size="small" color="secondary" onClick={onClose}>
            {text('cancel')}
          </Button>
          <Button size="small" variant="contained" type="submit" disabled={!canSave}>
            {text('save')}
          </Button>
        </DialogActions>
      </form>
    </Dialog>
  );
}
