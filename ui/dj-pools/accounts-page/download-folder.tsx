/*
 * Shows the folder that one pool downloads to, and lets the user choose another or go back to the
 * usual one. The folder is read from the routing rules in the shared store, and both changes go
 * through the store's actions, so nothing is kept here. A failure of either ends as a notice,
 * because the buttons do not wait for the result.
 */
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';
import { findRoutingDestination } from '../store/routing-slice';

interface DownloadFolderProps {
  slug: string;
  name: string;
}

/** Where the downloads of one pool go. Behind it stands one of the download rules. */
export function DownloadFolder({ slug, name }: DownloadFolderProps) {
  const text = useText();
  // Searched inside the selector, so that the component renders again when this pool's folder
  // changes and not on every change of the rules. Without a folder of its own, the pool shows the
  // usual one and has no reset button.
  const folder = useDjPoolStore((store) => findRoutingDestination(store.routingRules, slug));
  const hasLoadedRules = useDjPoolStore((store) => store.hasLoadedRoutingRules);
  // Before that nobody knows whether the pool has a folder of its own.
  const usualFolder = hasLoadedRules ? text('pools.default-folder') : '…';
  const setPoolDestination = useDjPoolStore((store) => store.setPoolDestination);
  const clearPoolDestination = useDjPoolStore((store) => store.clearPoolDestination);

  // Runs the work and shows what it throws, worded with the given message. The notices of success
  // stand inside the work, after the await, so they appear only once the store's action has gone
  // through.
  const attempt = async (failure: MessageKey, work: () => Promise<void>) => {
    try {
      await work();
    } catch (error) {
      showNotice(text(failure, { message: explainFailure(error as Error, text) }), 'error');
    }
  };
  const change = () =>
    attempt('pools.folder-not-set', async () => {
      const chosen = await askMain('folder:showDirectoryPicker', { title: text('pools.choose-folder', { name }) });
      // Without a choice the folder stays as it was, and no notice appears.
      if (!chosen) return;
      await setPoolDestination(slug, chosen);
      showNotice(text('pools.folder-set', { name, folder: chosen }), 'success');
    });
  const reset = () =>
    attempt('pools.folder-not-reset', async () => {
      await clearPoolDestination(slug);
      showNotice(text('pools.folder-reset', { name }), 'info');
    });

  // The tooltip holds the full path, the line only its last part. The path is split at both kinds
  // of slash, and empty pieces are passed over, so D:\Music\Pools\ is shown as Pools. A path of
  // nothing but slashes has no such part and is shown whole.
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', columnGap: 1, '& .MuiButton-root': { flex: 'none' } }}>
      <Tooltip title={folder ?? text('pools.folder-hint')}>
        <Typography
          variant="caption"
          sx={{ display: 'flex', alignItems: 'center', gap: 0.75, flexGrow: 1, minWidth: 0, overflowWrap: 'anywhere' }}
        >
          <FolderOpenRounded sx={{ fontSize: '1rem', color: 'text.secondary' }} />
          <span>
            <FormattedMessage
              id="pools.downloads-to"
              values={{
                folder: folder ? lastFolder(folder) : usualFolder,
                // Renders the part of the message inside its b tags.
                b: (words) => <strong>{words}</strong>,
              }}
            />
          </span>
        </Typography>
      </Tooltip>
      <Button size="small" aria-label={text('pools.change-folder-of', { name })} onClick={() => void change()}>
        {text('pools.change-folder')}
      </Button>
      {folder && (
        <Button
          size="small"
          color="secondary"
          aria-label={text('pools.reset-folder-of', { name })}
          onClick={() => void reset()}
        >
          {text('pools.reset-folder')}
        </Button>
      )}
    </Box>
  );
}

/** The name of a folder, whatever system its path is of. */
const lastFolder = (path: string) => path.split(/[/\\]/).findLast(Boolean) ?? path;
