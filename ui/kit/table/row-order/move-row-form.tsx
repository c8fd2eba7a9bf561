/*
 * Asks for a row's new place and hands it on as a number. The typed text is the only state; the
 * number, its validity and the error shown are worked out from it on each render.
 */
import SouthEastRounded from '@mui/icons-material/SouthEastRounded';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { type SubmitEvent, useState } from 'react';
import { useText } from '../../../locales/use-text';

interface MoveRowFormProps {
  rowCount: number;
  /** With a place from 1 to the number of rows. */
  onSubmit: (place: number) => void;
}

/** Sends a row to a place that is typed in. */
export function MoveRowForm({ rowCount, onSubmit }: MoveRowFormProps) {
  const text = useText();
  const [typed, setTyped] = useState('');
  // Reads leading digits only, so "3x" gives 3 and "2.7" gives 2. An empty field gives NaN, which
  // fails both comparisons below.
  const place = Number.parseInt(typed, 10);
  const isValid = place >= 1 && place <= rowCount;
  // An empty field is not yet an error: it keeps the hint, though the button is disabled.
  const isWrong = typed !== '' && !isValid;
  const submit = (event: SubmitEvent) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    if (isValid) onSubmit(place);
  };
  return (
    <Stack component="form" direction="row" onSubmit={submit} sx={{ alignItems: 'start', gap: 1, padding: 1.5 }}>
      <TextField
        autoFocus
        size="small"
        label={text('move-row')}
        value={typed}
        error={isWrong}
        helperText={isWrong ? text('move-row.wrong') : text('move-row.hint', { count: rowCount })}
        onChange={({ target }) => setTyped(target.value)}
        slotProps={{ htmlInput: { inputMode: 'numeric', style: { width: 100 } }, formHelperText: { sx: { mx: 0 } } }}
      />
      <IconButton type="submit" color="primary" disabled={!isValid} aria-label={text('move-row')}>
        <SouthEastRounded fontSize="small" />
      </IconButton>
    </Stack>
  );
}
