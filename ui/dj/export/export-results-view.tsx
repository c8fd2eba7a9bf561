/*
 * Sums up a finished export with a title for the whole and a card for each target. Each card reads
 * only its own result, so one failed target does not hide what the others achieved. Failures and
 * warnings, of targets as well as of their sections, go through explainFailure to become text for
 * the user.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import ErrorRounded from '@mui/icons-material/ErrorRounded';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Paper from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { DjExportResult, DjExportTarget, DjMultiExportResult } from '../../../common/dj-export';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { targetName } from './target-name';

interface ExportResultsViewProps {
  results: DjMultiExportResult['results'];
  onDone: () => void;
}

export function ExportResultsView({ results, onDone }: ExportResultsViewProps) {
  const text = useText();
  // Object.entries gives the keys back as plain strings, so the cast restores the target type that
  // the cards need.
  const all = Object.entries(results) as [DjExportTarget, DjExportResult][];
  const done = all.filter(([, { success }]) => success).length;
  // With three targets, 3 successes give 'export.complete', 1 or 2 give 'export.partly' and 0
  // gives 'export.failed'. The full count is compared first, so empty results (0 of 0) take the
  // first title.
  const title = done === all.length ? 'export.complete' : done > 0 ? 'export.partly' : 'export.failed';
  // The note on backups comes once, below the cards, as soon as one result has a backupId, even if
  // that target failed.
  return (
    <>
      <DialogTitle>{text(title)}</DialogTitle>
      <DialogContent>
        <Stack spacing={1.5}>
          {all.map(([target, result]) => (
            <TargetResult key={target} target={target} result={result} />
          ))}
          {all.some(([, { backupId }]) => backupId) && (
            <Typography variant="caption" color="textSecondary">
              {text('export.backups')}
            </Typography>
          )}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button size="small" variant="contained" autoFocus onClick={onDone}>
          {text('done')}
        </Button>
      </DialogActions>
    </>
  );
}

/**
 * The target and its sections each carry a success of their own, so a section can be shown as
 * failed inside a card whose mark says success.
 */
function TargetResult({ target, result }: { target: DjExportTarget; result: DjExportResult }) {
  const text = useText();
  // Without childResults, no section lines are drawn. The warnings have no such default: their
  // length is read directly, so a result has to bring an array, if only an empty one.
  const { success, tracksExported: count, tracksAddedToDatabase: added, childResults = [], warnings } = result;
  const Mark = success ? CheckCircleRounded : ErrorRounded;
  // Tracks that were new to the program's database change the sentence: count 20 with added 5 uses
  // 'export.added' and both numbers, while added 0 uses 'export.exported'. The path is shown only
  // for a successful 'm3u' target, and the line about another name whenever resolvedName is set.
  return (
    <Paper variant="outlined" sx={{ padding: 1.5, overflowWrap: 'anywhere' }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Mark fontSize="small" color={success ? 'success' : 'error'} />
        <Typography>{targetName(target, text)}</Typography>
      </Stack>
      <Typography variant="body2">
        {success
          ? text(added > 0 ? 'export.added' : 'export.exported', { count, added })
          : explainFailure(result, text)}
      </Typography>
      {success && target === 'm3u' && (
        <Typography variant="body2" color="textSecondary">
          {result.playlistPath}
        </Typography>
      )}
      {result.resolvedName && (
        <Typography variant="body2" color="textSecondary">
          {text('export.renamed', { name: result.resolvedName })}
        </Typography>
      )}
      {childResults.map((section) => (
        <div key={section.id}>
          <Typography variant="body2" sx={{ color: section.success ? undefined : 'error.dark' }}>
            {section.success
              ? text('export.sections.section', { name: section.name, count: section.tracksExported })
              : text('export.section-failed', {
                  name: section.name,
                  error: explainFailure(section, text),
                })}
          </Typography>
          {section.warnings.map((warning) => (
            <Typography key={warning.error} variant="caption" sx={{ color: 'warning.dark' }}>
              {explainFailure(warning, text)}
            </Typography>
          ))}
        </div>
      ))}
      {warnings.length > 0 && (
        <Alert severity="warning" sx={{ marginTop: 1 }}>
          {warnings.map((warning) => (
            <div key={warning.error}>{explainFailure(warning, text)}</div>
          ))}
        </Alert>
      )}
    </Paper>
  );
}
