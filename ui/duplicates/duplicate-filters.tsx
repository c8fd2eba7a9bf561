/*
 * Lets the user narrow the list by status and genre and choose whether versions share a card. The
 * controls hold no state: they show the choice they are given and hand back a full copy with one
 * field changed, so the owner can store it as it is.
 */
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import Switch from '@mui/material/Switch';
import type { ClusterFilterMetadata } from '../../common/duplicates';
import { FilterSelect } from '../kit/fields/filter-select';
import { OneOf } from '../kit/fields/one-of';
import { useText } from '../locales/use-text';

export type StatusFilter = 'all' | 'pending' | 'hidden';

/** How the user wants to see the duplicates. */
export interface ListChoice {
  /**
   * The review turns 'all' into no status at all when it asks for the clusters.
   */
  status: StatusFilter;
  /** Empty for every genre. */
  genre: string;
  /**
   * The text as typed. The review trims it and waits for a pause before it asks with it.
   */
  search: string;
  /**
   * Not part of any query: it only decides how the loaded clusters are made into cards, so
   * switching it loads nothing by itself.
   */
  areVersionsTogether: boolean;
}

interface DuplicateFiltersProps {
  choice: ListChoice;
  onChoose: (choice: ListChoice) => void;
  counts: ClusterFilterMetadata | undefined;
  /**
   * Passed apart from the counts, because the review may replace their figures with those of the
   * cards on show.
   */
  genres: ClusterFilterMetadata['genres'];
}

export function DuplicateFilters({ choice, onChoose, counts, genres }: DuplicateFiltersProps) {
  const text = useText();
  // Both figures read 0 until the counts have come.
  const { pending = 0, hidden = 0 } = counts?.statusCounts ?? {};
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 2, rowGap: 1.5, flexWrap: 'wrap' }}>
      <OneOf
        label={text('duplicates.status')}
        value={choice.status}
        choices={[
          ['all', text('duplicates.all')],
          ['pending', text('duplicates.review', { count: pending })],
          ['hidden', text('duplicates.hidden', { count: hidden })],
        ]}
        onChange={(status) => onChoose({ ...choice, status })}
      />
      <FilterSelect
        label={text('genre')}
        everything={text('duplicates.all-genres')}
        value={choice.genre}
        choices={genres.map(({ genre, count }) => [genre, text('duplicates.genre', { genre, count })])}
        onChange={(genre = '') => onChoose({ ...choice, genre })}
        width={200}
      />
      <FormControlLabel
        label={text('duplicates.together')}
        control={
          <Switch
            size="small"
            checked={choice.areVersionsTogether}
            onChange={(_event, areVersionsTogether) => onChoose({ ...choice, areVersionsTogether })}
            sx={{ marginInline: 1.5 }}
          />
        }
      />
    </Stack>
  );
}
