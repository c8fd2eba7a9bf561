import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';
import { useStartupStore } from './startup-store';

/** The first run: asks for the folders that hold the user's music. */
export function FolderSetupView() {
  const text = useText();
  const { setupFolders, loadSetupFolders, removeSetupFolder } = useStartupStore();
  const [isContinuing, setIsContinuing] = useState(false);

  const finish = async () => {
    setIsContinuing(true);
    try {
      await globalThis.RendererBridge?.ipc.invoke('startup:setup-complete');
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
      {setupFolders.length > 0 && (
        <FolderList folders={setupFolders} maxHeight={240} onRemove={(id) => void removeSetupFolder(id)} />
      )}
      <Stack direction="row" spacing={1.5}>
        <AddFolderButton
          variant={setupFolders.length > 0 ? 'outlined' : 'contained'}
          onAdded={() => void loadSetupFolders()}
        />
        <Button
          variant="contained"
          loading={isContinuing}
          loadingPosition="start"
          disabled={setupFolders.length === 0}
          onClick={() => void finish()}
        >
          {text('continue')}
        </Button>
      </Stack>
    </Stack>
  );
}
