/*
 * Lays out the bar above the folder table: the search field at the start, the scan button and the
 * totals at the end. The search text is held by the parent, and each change or clearing is passed
 * up to it.
 */
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { SearchField } from '../../kit/fields/search-field';
import { useText } from '../../locales/use-text';
import { GlobalScannerButtons } from '../global-scanner-buttons';
import type { FolderRow } from './use-folder-rows';

interface FolderToolsProps {
  folders: FolderRow[];
  searchQuery: string;
  onSearchChange: (query: string) => void;
}

export function FolderTools({ folders, searchQuery, onSearchChange }: FolderToolsProps) {
  const text = useText();
  // Counts that are null or undefined add nothing: 120, null and 30 make 150. A total of zero
  // hides the figure together with its divider.
  const trackCount = folders.reduce((sum, folder) => sum + (folder.trackCount ?? 0), 0);
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 2, marginBottom: 2, flexWrap: 'wrap' }}>
      <SearchField
        label={text('folders.search')}
        value={searchQuery}
        analyticsContext="manage_folders"
        onChange={(event) => onSearchChange(event.target.value)}
        onClear={() => onSearchChange('')}
      />
      <Stack direction="row" sx={{ alignItems: 'center', gap: 1.5, marginInlineStart: 'auto' }}>
        <GlobalScannerButtons size="small" />
        <Figure id="folders.count" count={folders.length} />
        {trackCount > 0 && (
          <>
            <Divider orientation="vertical" flexItem />
            <Figure id="folders.tracks" count={trackCount} />
          </>
        )}
      </Stack>
    </Stack>
  );
}

/**
 * The message marks its number with a `b` tag, which is rendered here as `strong`. Digits of equal
 * width keep the text steady when the count changes.
 */
function Figure({ id, count }: { id: 'folders.count' | 'folders.tracks'; count: number }) {
  return (
    <Typography component="span" sx={{ fontVariantNumeric: 'tabular-nums' }}>
      <FormattedMessage id={id} values={{ count, b: (chunks) => <strong>{chunks}</strong> }} />
    </Typography>
  );
}
