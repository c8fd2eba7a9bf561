/*
 * Shows the folder that takes a download when no rule does, or says that a new one will be used.
 * The folder is worked out here from the library's list, and its presence picks both the sentence
 * and the hint below it.
 */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { FormattedMessage } from 'react-intl';
import type { FolderInfo } from '../../../common/library';
import { useFolders } from '../../library/folders';
import { useText } from '../../locales/use-text';

/** Where the main process puts downloads that no rule takes. */
export function DefaultDestination() {
  const text = useText();
  // While the folders are not there yet, the empty list leaves this undefined, and the texts for
  // having no folder are shown.
  const folder = firstReachable(useFolders().data ?? [])?.path;
  return (
    <div>
      <Typography variant="h5" component="h2" gutterBottom>
        {text('rules.default')}
      </Typography>
      <Box sx={{ padding: 1.5, border: 1, borderColor: 'divider', borderRadius: 1, marginBottom: 0.5 }}>
        <Typography variant="body2" component="p">
          <FormattedMessage
            id={folder ? 'rules.default-folder' : 'rules.default-new-folder'}
            values={{ folder, path: (words) => <Path>{words}</Path> }}
          />
        </Typography>
      </Box>
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {text(folder ? 'rules.default-hint' : 'rules.no-folder-hint')}
      </Typography>
    </div>
  );
}

/**
 * Wraps the part of the translated sentence that is marked as the path. It may break anywhere,
 * since a long path can have no spaces.
 */
function Path({ children }: { children: ReactNode }) {
  return (
    <Box
      component="code"
      sx={{
        paddingInline: 0.75,
        paddingBlock: 0.25,
        borderRadius: 0.5,
        backgroundColor: 'action.hover',
        overflowWrap: 'anywhere',
      }}
    >
      {children}
    </Box>
  );
}

/**
 * The lowest id wins among folders whose volume is not known to be offline; an undefined
 * isVolumeOnline counts as reachable. With 1 offline, 2 undefined and 3 online, folder 2 is taken.
 * toSorted copies, so the list from useFolders keeps its order.
 */
function firstReachable(folders: FolderInfo[]): FolderInfo | undefined {
  return folders.toSorted((one, other) => one.id - other.id).find(({ isVolumeOnline }) => isVolumeOnline !== false);
}
