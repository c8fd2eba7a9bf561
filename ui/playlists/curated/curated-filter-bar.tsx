/*
 * Lays out the controls that narrow the curated playlists: search, genres, tempo, favorites and a
 * reset button. It keeps no filter state itself. Each control shows its part of `filters`, and a
 * change goes up through `change` as a complete new set, which the parent has to pass back down
 * before the control shows it.
 */
import Autocomplete from '@mui/material/Autocomplete';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { SearchField } from '../../kit/fields/search-field';
import { useText } from '../../locales/use-text';
import { BpmFilter } from './bpm-filter';
import type { CuratedPlaylistFilters } from './curated-filters';

interface CuratedPlaylistFilterBarProps {
  /**
   * The whole set, including `providers`, which has no control in this bar but must survive a
   * change made here.
   */
  filters: CuratedPlaylistFilters;
  onChange: (filters: CuratedPlaylistFilters) => void;
  genres: readonly string[];
  /**
   * False leaves out the favorites checkbox.
   */
  hasFavorites: boolean;
  onReset: () => void;
}

export function CuratedPlaylistFilterBar(props: CuratedPlaylistFilterBarProps) {
  const { filters, onChange, genres, hasFavorites, onReset } = props;
  const text = useText();
  // The changes are spread last, so they win over the current values. That also holds for
  // `undefined`: { bpmRange: undefined } overwrites an earlier range and so removes it, while the
  // search term and genres stay as they were.
  const change = (changes: Partial<CuratedPlaylistFilters>) => onChange({ ...filters, ...changes });
  // The genre field spreads `field.slotProps` and its `htmlInput` before adding a label, because
  // Autocomplete passes its own wiring for the input through them; replacing them would cut the
  // text field off from the list. Its placeholder goes away once a genre is chosen, as the chips
  // then fill that place.
  return (
    <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
      <SearchField
        placeholder={text('curated.search')}
        value={filters.searchTerm}
        analyticsContext="curated_playlists"
        onChange={({ target }) => change({ searchTerm: target.value })}
        onClear={() => change({ searchTerm: '' })}
        // Stays open: whatever stands beside it would move with it.
        className=""
        sx={{ minWidth: 330 }}
      />
      <Autocomplete
        multiple
        size="small"
        options={genres}
        value={filters.genres}
        onChange={(_event, chosen) => change({ genres: chosen })}
        slotProps={{ chip: { size: 'small' } }}
        renderInput={(field) => (
          <TextField
            {...field}
            placeholder={filters.genres.length > 0 ? undefined : text('curated.genres')}
            slotProps={{
              ...field.slotProps,
              htmlInput: { ...field.slotProps.htmlInput, 'aria-label': text('curated.genres.name') },
            }}
          />
        )}
        sx={{ flex: '1 1 220px', maxWidth: 420 }}
      />
      <BpmFilter range={filters.bpmRange} onChange={(bpmRange) => change({ bpmRange })} />
      {hasFavorites && (
        <FormControlLabel
          label={text('curated.show-favorites')}
          control={
            <Checkbox
              checked={filters.showFavoritesOnly}
              onChange={({ target }) => change({ showFavoritesOnly: target.checked })}
            />
          }
          sx={{ marginRight: 0 }}
        />
      )}
      <Button onClick={onReset}>{text('curated.reset')}</Button>
    </Stack>
  );
}
