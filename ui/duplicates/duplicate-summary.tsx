import Stack from '@mui/material/Stack';
import { SearchField } from '../kit/search-field';
import { useText } from '../locales/use-text';
import { type DuplicateCard, estimateReclaimable } from './cards';

export const SEARCH_PAUSE_MS = 500;
const MEGABYTE = 1024 ** 2;

interface DuplicateSummaryProps {
  trackCount: number;
  clusterCount: number;
  cards: DuplicateCard[];
  search: string;
  onSearchChange: (search: string) => void;
}

/** What there is to win, and the search through it. */
export function DuplicateSummary(props: DuplicateSummaryProps) {
  const { trackCount, clusterCount, cards, search, onSearchChange } = props;
  const text = useText();
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 3, rowGap: 1, flexWrap: 'wrap' }}>
      <span>{text('duplicates.tracks-scanned', { count: trackCount })}</span>
      <span>{text('duplicates.cluster-count', { count: clusterCount })}</span>
      <span>{text('duplicates.reclaimable', { count: Math.round(estimateReclaimable(cards) / MEGABYTE) })}</span>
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
