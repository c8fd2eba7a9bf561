/*
 * Asks for the genre that shall stand in place of an invalid one. The text lives only in this
 * dialog until the form is submitted; then it goes to the parent, which does the edit and closes
 * the dialog by no longer rendering it.
 */
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type SubmitEvent, useState } from 'react';
import { useText } from '../locales/use-text';

interface ReplaceGenreDialogProps {
  genre: string;
  onClose: () => void;
  /**
   * Gets the text as typed, with any outer spaces.
   */
  onReplace: (replacement: string) => void;
}

export function ReplaceGenreDialog({ genre, onClose, onReplace }: ReplaceGenreDialogProps) {
  const text = useText();
  // Starts empty for each opening, because the parent mounts the dialog anew.
  const [replacement, setReplacement] = useState('');
  // Without preventDefault the browser would submit the form itself and reload the page. Enter in
  // the field comes here too, but not for blank text: a disabled submit button also blocks
  // submission by key.
  const onSubmit = (event: SubmitEvent) => {
    event.preventDefault();
    onReplace(replacement);
  };

  return (
    <Dialog open fullWidth maxWidth="xs" onClose={onClose}>
      <form onSubmit={onSubmit}>
        <DialogTitle>{text('genres.replace.title')}</DialogTitle>
        <DialogContent>
          <Typography sx={{ marginBottom: 2 }}>
            {text('genres.replace.current')} <strong>{genre}</strong>
          </Typography>
          <TextField
            autoFocus
            fullWidth
            label={text('genres.replace.new')}
            placeholder={text('genres.replace.placeholder')}
            helperText={text('genres.replace.explanation')}
            value={replacement}
            onChange={(event) => setReplacement(event.target.value)}
            sx={{ marginTop: 1 }}
          />
        </DialogContent>
        <DialogActions>
          <Button size="small" color="secondary" onClick={onClose}>
            {text('cancel')}
          </Button>
          <Button size="small" variant="contained" type="submit" disabled={replacement.trim() === ''}>
            {text('genres.replace')}
          </Button>
        </DialogActions>
      </form>
    </Dialog>
  );
}
