import FilterAltOffOutlined from '@mui/icons-material/FilterAltOffOutlined';
import Button from '@mui/material/Button';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import type { DeletionSource } from '../../../common/library';
import { SearchField } from '../../kit/search-field';
import { useText } from '../../locales/use-text';

interface ListFiltersProps {
  search: string;
  source: DeletionSource | undefined;
  onSearchChange: (search: string) => void;
  onChange: (changes: { source?: string; page?: number }) => void;
  onClear: () => void;
}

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
      <TextField
        select
        size="small"
        label={text('deleted-tracks.source')}
        value={source ?? 'all'}
        onChange={({ target: { value } }) => onChange({ source: value === 'all' ? undefined : value, page: undefined })}
        sx={{ minWidth: 200 }}
      >
        <MenuItem value="all">{text('deleted-tracks.all-sources')}</MenuItem>
        <MenuItem value="my_music">{text('my-music')}</MenuItem>
        <MenuItem value="duplicates">{text('deleted-tracks.duplicates')}</MenuItem>
      </TextField>
      {(search.trim() !== '' || source) && (
        <Button size="small" variant="outlined" startIcon={<FilterAltOffOutlined />} onClick={onClear}>
          {text('deleted-tracks.clear-filters')}
        </Button>
      )}
    </>
  );
}
