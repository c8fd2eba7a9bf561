/*
 * Lists the chosen folders, lets the user add or remove some, and ends the set-up with a single
 * message to the main process. The view never closes itself: overlayMode picks it only while the
 * start-up phase is 'setup-folders', so it goes once another phase is reported.
 */
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { askMain } from '../kit/ask-main';
import { removeFolder, useFolders } from '../library/folders';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';

/** The first run: asks for the folders that hold the user's music. */
export function FolderSetupView() {
  const text = useText();
  // Until the first answer arrives the list is empty, which also keeps the continue button
  // disabled.
  const { data: folders = [] } = useFolders();
  const [isContinuing, setIsContinuing] = useState(false);

  // Success leaves isContinuing set, so the button goes on loading until the view is replaced.
  // Only a failure resets it, which lets the user try again.
  const finish = async () => {
    setIsContinuing(true);
    try {
      await askMain('startup:setup-complete');
    } catch (error) {
      console.error('[StartupOverlay] Failed to send setup complete:', error);
      setIsContinuing(false);
    }
  };

  return (
    <Stack spacing={3} sx={{ alignItems: 'center', width: 420, maxWidth: '90vw' }}>
      <Stack spacing={1} sx={{ textAlign: 'center', textWrap: 'balance' }}>
        <Typography component="h1" variant="h4">
          {text('setup.title')}
        </Typography>
        <Typography sx={{ opacity: 0.7 }}>{text('setup.advice')}</Typography>
      </Stack>
      {/* Nothing was scanned yet: what leaves the list can be added again as it was. */}
      <FolderList maxHeight={240} onRemove={({ id }) => void removeFolder(id)} />
      <Stack direction="row" spacing={1.5}>
        <AddFolderButton variant={folders.length > 0 ? 'outlined' : 'contained'} />
        <Button
          variant="contained"
          loading={isContinuing}
          loadingPosition="start"
          disabled={folders.length === 0}
          onClick={() => void finish()}
        >
          {text('continue')}
        </Button>
      </Stack>
    </Stack>
  );
}
