/*
 * Tells how many tracks are ready for export and lists them in a fold with a search field. The
 * warning about tracks without a file stands outside the fold, so it is seen while the list is
 * closed. The query lives in the inner component, which is unmounted when the fold closes, so the
 * next opening starts with an empty search.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemText from '@mui/material/ListItemText';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useDeferredValue, useId, useState } from 'react';
import { toSearchText } from '../../../common/search-text';
import { SearchField } from '../../kit/fields/search-field';
import { ExpandIcon } from '../../kit/icons/expand-icon';
import { useText } from '../../locales/use-text';
import { buildExportPreview } from './export-tracks';
import type { ExportFormState } from './use-export-form';

/**
 * Limits the rows that are drawn, not the search: the filter runs over all tracks first, so a
 * match far down is still found. With 130 hits, 100 rows appear and the line below them counts the
 * other 30.
 */
const MOST_SHOWN = 100;

/** The tracks that are about to be exported, on request. */
export function ExportPreview({ form: { validTracks, withoutFile } }: { form: ExportFormState }) {
  const text = useText();
  // Links the button's aria-controls to the fold, and stays unique if the preview is on the page
  // twice.
  const listId = useId();
  const [isOpen, setOpen] = useState(false);
  return (
    <div>
      <Button
        size="small"
        aria-expanded={isOpen}
        aria-controls={listId}
        sx={{ textTransform: 'none' }}
        endIcon={<ExpandIcon isOpen={isOpen} />}
        onClick={() => setOpen(!isOpen)}
      >
        {text('export.ready', { count: validTracks.length })}
      </Button>
      {withoutFile.length > 0 && (
        <Alert severity="warning">
          {text('export.issues')}
          {withoutFile.map((number) => (
            <div key={number}>• {text('export.issue.no-file', { number })}</div>
          ))}
        </Alert>
      )}
      <Collapse in={isOpen} id={listId} unmountOnExit>
        <Tracks tracks={validTracks} />
      </Collapse>
    </div>
  );
}

function Tracks({ tracks }: { tracks: ExportFormState['validTracks'] }) {
  const text = useText();
  const [query, setQuery] = useState('');
  // The deferred value lets the field show each keystroke at once while the list is filtered at a
  // lower priority. Query and track texts both go through toSearchText, so they are compared in
  // the same form.
  const words = toSearchText(useDeferredValue(query));
  // The query has to stand in one piece in either the title or the path; words spread over the two
  // do not match. If words is empty, all tracks match.
  const found = buildExportPreview(tracks).filter(({ title, filePath }) =>
    [title, filePath].some((value) => toSearchText(value).includes(words)),
  );
  return (
    <Stack spacing={1} sx={{ paddingTop: 1 }}>
      <SearchField
        placeholder={text('export.search')}
        value={query}
        onChange={({ target }) => setQuery(target.value)}
        onClear={() => setQuery('')}
        className={undefined}
        sx={{ width: '100%' }}
      />
      <List dense disablePadding sx={{ maxHeight: 220, overflow: 'auto' }}>
        {found.slice(0, MOST_SHOWN).map(({ title, filePath }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file can come twice, and nothing in a row changes
          <ListItem key={index} disableGutters>
            <ListItemText primary={title} secondary={filePath} sx={{ overflowWrap: 'anywhere' }} />
          </ListItem>
        ))}
      </List>
      {found.length > MOST_SHOWN && (
        <Typography variant="caption">{text('export.more', { count: found.length - MOST_SHOWN })}</Typography>
      )}
      {found.length === 0 && <Typography color="textSecondary">{text('export.search.none')}</Typography>}
    </Stack>
  );
}
