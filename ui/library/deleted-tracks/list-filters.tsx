/*
 * Offers the search field, the choice of source and a button that clears them. It keeps no state
 * of its own: the values come from the parent, and each change goes back through a callback.
 */
import FilterAltOffOutlined from '@mui/icons-material/FilterAltOffOutlined';
import Button from '@mui/material/Button';
import type { DeletionSource } from '../../../common/library';
import { FilterSelect } from '../../kit/fields/filter-select';
import { SearchField } from '../../kit/fields/search-field';
import { useText } from '../../locales/use-text';

interface ListFiltersProps {
  search: string;
  source: DeletionSource | undefined;
  onSearchChange: (search: string) => void;
  /**
   * A new source is sent with page set to undefined in the same call, because the old page number
   * belongs to another list and may lie past the end of the new one.
   */
  onChange: (changes: { source?: string; page?: number }) => void;
  onClear: () => void;
}

/**
 * Spaces alone do not count as a search for the clear button.
 */
export function ListFilters({ search, source, onSearchChange, onChange, onClear }: ListFiltersProps) {
  const text = useText();
  return (
    <>
      <SearchField
        label={text('search-tracks')}
        value={search}
        analyticsContext="deleted_files"
        onChange={(event) => onSearchChange(event.target.value)}
        onClear={() => onSearchChange('')}
      />
      <FilterSelect
        label={text('deleted-tracks.source')}
        everything={text('deleted-tracks.all-sources')}
        value={source}
        choices={[
          ['my_music', text('my-music')],
          ['duplicates', text('deleted-tracks.duplicates')],
        ]}
        onChange={(chosen) => onChange({ source: chosen, page: undefined })}
        width={200}
      />
      {(search.trim() !== '' || source) && (
        <Button size="small" variant="outlined" startIcon={<FilterAltOffOutlined />} onClick={onClear}>
          {text('deleted-tracks.clear-filters')}
        </Button>
      )}
    </>
  );
}
