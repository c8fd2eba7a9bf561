/*
 * Offers a field for the text of a playlist and reads it once the typing pauses. Each change
 * stores the text and clears the former import at once. After the pause the text goes through
 * parsePlaylistContent, and ImportPreview is given the same playlist object on which read was
 * called.
 */
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { MainCard } from '../../kit/cards/main-card';
import { useAfterPause } from '../../kit/use-after-pause';
import { useText } from '../../locales/use-text';
import { ImportPreview } from './import-preview';
import { parsePlaylistContent } from './parse-playlist';
import { usePlaylistImport } from './use-playlist-import';

const PAUSE_MS = 250;

/** Reads a playlist that somebody has sent as a text. */
export default function ImportTextPage() {
  const text = useText();
  const playlist = usePlaylistImport('text');
  const [typed, setTyped] = useState('');
  useAfterPause([typed], PAUSE_MS, () => {
    // A blank field is not read, or emptying it would end in a warning that no songs were found.
    // No file name is passed, so the text alone has to tell its format.
    if (typed.trim() !== '') void playlist.read(() => parsePlaylistContent(typed));
  });

  return (
    <Stack sx={{ flexGrow: 1, minHeight: 0, gap: 2 }}>
      <MainCard sx={{ flexShrink: 0 }}>
        <Typography variant="h5" component="h2" sx={{ marginBottom: 1.5 }}>
          {text('import-text.title')}
        </Typography>
        <TextField
          autoFocus
          fullWidth
          multiline
          minRows={playlist.result ? 4 : 12}
          maxRows={playlist.result ? 4 : 16}
          value={typed}
          placeholder={text('import-text.placeholder')}
          onChange={({ target }) => {
            setTyped(target.value);
            playlist.clear();
          }}
          slotProps={{ htmlInput: { 'aria-label': text('import-text.name') } }}
        />
      </MainCard>
      <ImportPreview playlist={playlist} />
    </Stack>
  );
}
