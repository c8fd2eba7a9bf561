import FormControlLabel from '@mui/material/FormControlLabel';
import MenuItem from '@mui/material/MenuItem';
import Stack from '@mui/material/Stack';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import type { ClusterFilterMetadata } from '../../common/duplicates';
import { useText } from '../locales/use-text';

export type StatusFilter = 'all' | 'pending' | 'hidden';

/** How the user wants to see the duplicates. */
export interface ListChoice {
  status: StatusFilter;
  /** Empty for every genre. */
  genre: string;
  search: string;
  areVersionsTogether: boolean;
}

interface DuplicateFiltersProps {
  choice: ListChoice;
  onChoose: (choice: ListChoice) => void;
  counts: ClusterFilterMetadata | undefined;
  genres: ClusterFilterMetadata['genres'];
}

export function DuplicateFilters({ choice, onChoose, counts, genres }: DuplicateFiltersProps) {
  const text = useText();
  const { pending = 0, hidden = 0 } = counts?.statusCounts ?? {};
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 2, rowGap: 1.5, flexWrap: 'wrap' }}>
      <ToggleButtonGroup
        exclusive
        size="small"
        aria-label={text('duplicates.status')}
        value={choice.status}
        onChange={(_event, status: StatusFilter | null) => status && onChoose({ ...choice, status })}
      >
        <ToggleButton value="all">{text('duplicates.all')}</ToggleButton>
        <ToggleButton value="pending">{text('duplicates.review', { count: pending })}</ToggleButton>
        <ToggleButton value="hidden">{text('duplicates.hidden', { count: hidden })}</ToggleButton>
      </ToggleButtonGroup>
      <TextField
        select
        size="small"
        label={text('genre')}
        value={choice.genre}
        onChange={({ target }) => onChoose({ ...choice, genre: target.value })}
        slotProps={{ inputLabel: { shrink: true }, select: { displayEmpty: true } }}
        sx={{ width: 200 }}
      >
        <MenuItem value="">{text('duplicates.all-genres')}</MenuItem>
        {genres.map(({ genre, count }) => (
          <MenuItem key={genre} value={genre}>
            {text('duplicates.genre', { genre, count })}
          </MenuItem>
        ))}
      </TextField>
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
