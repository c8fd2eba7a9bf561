/*
 * Shows how far a playlist import has come, from the one PlaylistImport object it is handed, and
 * keeps no state of its own. The object's state picks the progress bars, its error and result pick
 * the alerts, and its rows fill the table. Edits go back through setRows and the table's import
 * starts open, so the owner of the object works with the same rows that are shown here.
 */
import Alert from '@mui/material/Alert';
import LinearProgress from '@mui/material/LinearProgress';
import Typography from '@mui/material/Typography';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { NavigateAwayDialog } from '../screen/navigate-away-dialog';
import { EditablePreviewTable } from './editable-preview-table';
import type { PlaylistImport } from './use-playlist-import';

/** What was read of a file or text, and why there is nothing. */
export function ImportPreview({ playlist }: { playlist: PlaylistImport }) {
  // A result can carry errors and rows at once, and then its alerts stand above the table. The
  // warning that nothing was found needs both to be empty: 0 rows with 1 error show the error
  // alone.
  const { result, rows, setRows, state, error, isEdited, open } = playlist;
  const text = useText();
  return (
    <>
      <NavigateAwayDialog isModified={isEdited} />
      {state === 'parsing' && <LinearProgress sx={{ flexShrink: 0 }} />}
      {error && <Alert severity="error">{text('import.failed', { message: error })}</Alert>}
      {result && (
        <>
          <Typography variant="h5" component="h2">
            {text('import.preview')}
          </Typography>
          {result.errors?.map((failure) => (
            <Alert key={failure.error} severity="error">
              {explainFailure(failure, text)}
            </Alert>
          ))}
          {rows.length > 0 && (
            <>
              <Typography variant="body2" sx={{ color: 'text.secondary' }}>
                {text('import.parsed', { format: result.format.toUpperCase() })}
              </Typography>
              <EditablePreviewTable
                rows={rows}
                onChange={setRows}
                onImport={() => void open()}
                isImporting={state === 'importing'}
              />
            </>
          )}
          {rows.length === 0 && !result.errors?.length && <Alert severity="warning">{text('import.none')}</Alert>}
        </>
      )}
      {/* Below, where it moves nothing: mostly it is there for a moment. */}
      {state === 'importing' && (
        <>
          <LinearProgress sx={{ flexShrink: 0 }} />
          <Alert severity="info">{text('import.preparing')}</Alert>
        </>
      )}
    </>
  );
}
