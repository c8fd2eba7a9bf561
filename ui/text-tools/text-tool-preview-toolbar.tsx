/*
 * Stands above the preview table with the number of changes found and buttons to select all of
 * them or none. Both buttons replace the selection in the store, and the count taken from it
 * decides which of them is disabled. They act on all rows, including those that a search hides.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useText } from '../locales/use-text';
import { countSelected, useTextToolsStore } from './text-tools-store';

export function TextToolPreviewToolbar() {
  const text = useText();
  const { previewResults, selectedItems, selectAll, deselectAll } = useTextToolsStore();
  // With [1, 0, 1] this is 2 of 3 and both buttons work; at 3 of 3 only deselecting is left.
  const selected = countSelected(selectedItems);
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1, marginBottom: 1 }}>
      <Typography variant="h5" component="h2">
        {text('text-tools.results')}
      </Typography>
      <Chip size="small" variant="light" label={text('text-tools.matches', { count: previewResults.length })} />
      <Button
        size="small"
        disabled={selected === previewResults.length}
        onClick={selectAll}
        sx={{ marginInlineStart: 'auto' }}
      >
        {text('text-tools.select-all')}
      </Button>
      <Button size="small" disabled={selected === 0} onClick={deselectAll}>
        {text('text-tools.deselect-all')}
      </Button>
    </Stack>
  );
}
