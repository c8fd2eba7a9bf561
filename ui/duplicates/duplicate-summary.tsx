import Stack from '@mui/material/Stack';
import { SearchField } from '../kit/fields/search-field';
import { useText } from '../locales/use-text';

export const SEARCH_PAUSE_MS = 500;
const MEGABYTE = 1024 ** 2;

interface DuplicateSummaryProps {
  trackCount: number;
  clusterCount: number;
  /** As long as it is not known, nothing is said. */
  reclaimableBytes: number | undefined;
  search: string;
  onSearchChange: (search: string) => void;
}

/** What there is to win, and the search through it. */
export function DuplicateSummary(props: DuplicateSummaryProps) {
  const { trackCount, clusterCount, reclaimableBytes, search, onSearchChange } = props;
  const text = useText();
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 3, rowGap: 1, flexWrap: 'wrap' }}>
      <span>{text('duplicates.tracks-scanned', { count: trackCount })}</span>
      <span>{text('duplicates.cluster-count', { count: clusterCount })}</span>
      {reclaimableBytes !== undefined && (
        <span>{text('duplicates.reclaimable', { count: Math.round(reclaimableBytes / MEGABYTE) })}</span>
      )}
      <SearchField
        // It keeps its full width, for the placeholder tells what it looks through.
        className=""
        value={search}
        placeholder={text('duplicates.search')}
        analyticsContext="duplicates"
        analyticsDebounceMs={SEARCH_PAUSE_MS}
        onChange={({ target }) => onSearchChange(target.value)}
        onClear={() => onSearchChange('')}
        sx={{ width: 300, marginInlineStart: 'auto' }}
      />
    </Stack>
  );
}
