/*
 * Draws a card for each target with a mark, a bar and a line of text that follow its latest
 * report. The cards come from the targets and not from the reports, so a target that has not
 * reported yet is there from the start. No state is kept: a new progress prop is enough to move
 * the bars, and the button does no more than call onCancel.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import ErrorRounded from '@mui/icons-material/ErrorRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import Button from '@mui/material/Button';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import LinearProgress from '@mui/material/LinearProgress';
import Paper from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useIntl } from 'react-intl';
import type { DjExportProgress, DjExportTarget } from '../../../common/dj-export';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { targetName } from './target-name';

interface ExportProgressViewProps {
  /**
   * Sets which cards there are and their order. A report for a target that is not in here is not
   * shown.
   */
  targets: readonly DjExportTarget[];
  /** The last word on each target. */
  progress: Partial<Record<DjExportTarget, DjExportProgress>>;
  playlistName: string;
  onCancel: () => void;
}

/**
 * A stage without an entry gets no mark, which is why the entries are optional.
 */
const MARKS: { [Stage in DjExportProgress['stage']]?: typeof CheckCircleRounded } = {
  queued: ScheduleRounded,
  complete: CheckCircleRounded,
  error: ErrorRounded,
};

export function ExportProgressView({ targets, progress, playlistName, onCancel }: ExportProgressViewProps) {
  const text = useText();
  return (
    <>
      <DialogTitle>{text('export.running', { name: playlistName })}</DialogTitle>
      <DialogContent>
        <Stack spacing={1.5}>
          {targets.map((target) => (
            <TargetProgress key={target} target={target} progress={progress[target]} />
          ))}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={onCancel}>
          {text('cancel')}
        </Button>
      </DialogActions>
    </>
  );
}

function TargetProgress({ target, progress }: { target: DjExportTarget; progress: DjExportProgress | undefined }) {
  const text = useText();
  const { locale } = useIntl();
  // Before the first report, these defaults make the card queued. They also fill in what a report
  // leaves out, so percent is a number for the bar.
  const { stage = 'queued', percent = 0, message, reason, childName } = progress ?? {};
  // Once it is over, the child's name is dropped from the heading and the mark takes the bar's
  // colour. Until then, a mark is grey.
  const isOver = stage === 'complete' || stage === 'error';
  const color = stage === 'complete' ? 'success' : stage === 'error' ? 'error' : 'primary';
  const Mark = MARKS[stage];
  // It comes in English. The stage says much the same in the window's language.
  const said = stage === 'error' ? explainFailure({ error: message ?? '', reason }, text) : locale === 'en' && message;
  // Where said is false or empty, the text of the stage is used. A report with a message thus
  // shows that message under the locale 'en' and the stage's text under another, except for an
  // error, which is explained in both. The bar ignores percent while queued and runs without an
  // end.
  return (
    <Paper variant="outlined" sx={{ padding: 1.5 }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', marginBottom: 1 }}>
        {Mark && <Mark fontSize="small" color={isOver ? color : 'disabled'} />}
        <Typography noWrap>
          {targetName(target, text)}
          {childName && !isOver && ` · ${childName}`}
        </Typography>
      </Stack>
      <LinearProgress
        variant={stage === 'queued' ? 'indeterminate' : 'determinate'}
        value={percent}
        color={color}
        aria-label={targetName(target, text)}
      />
      <Typography variant="caption" color="textSecondary">
        {said || text(`export.stage.${stage}`)}
      </Typography>
    </Paper>
  );
}
