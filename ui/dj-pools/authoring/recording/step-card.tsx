/*
 * Draws one step of the recording as a card and, while the step has its turn, what the user has to
 * do in it. No state is kept here: the cards read useRecordingWizard, clicks call functions of
 * recording-wizard, and what these change comes back through the same hook. StepCard decides
 * whether its step is current, and by that whether Instruction appears. Instruction in turn hands
 * over to TagDownloadsStage for the tagging step and adds Review for the review step.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import ErrorIcon from '@mui/icons-material/Error';
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import Redo from '@mui/icons-material/Redo';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect, useRef } from 'react';
import { BESIDE_A_SITE, showNotice } from '../../../kit/notice';
import { useAuthoringText } from '../texts/use-authoring-text';
import { RESULT_STEP, REVIEW_STEP, type Step, type StepStatus, TAGGING_STEP } from './recording-steps';
import { createRecipe, redoStep, reopenVariantCapture, skipResult, useRecordingWizard } from './recording-wizard';
import { TagDownloadsStage } from './tag-downloads-stage';

/**
 * The Record type asks for an icon for each StepStatus, so a status added there does not compile
 * until it has a mark here.
 */
const MARKS: Record<StepStatus, typeof Redo> = {
  pending: RadioButtonUnchecked,
  'in-progress': RadioButtonChecked,
  completed: CheckCircle,
  skipped: Redo,
  errored: ErrorIcon,
};
/**
 * "as const" keeps the values as literals. As plain strings they would not fit the color property
 * of the icon.
 */
const MARK_COLORS = {
  pending: 'disabled',
  'in-progress': 'primary',
  completed: 'success',
  skipped: 'disabled',
  errored: 'error',
} as const;

/** One step of the recording, with what the user has to do while it is their turn. */
export function StepCard({ step, pool }: { step: Step; pool: string }) {
  const words = useAuthoringText();
  const { stepStatuses, currentStep, stageView, failure } = useRecordingWizard();
  // Both halves are needed: currentStep can still name this step while another view is on, and
  // then no card is current. The tagging view counts as well, because its stage is drawn inside
  // the card.
  const isCurrent = currentStep === step && (stageView === 'steps' || stageView === 'tag-downloads');
  // An earlier step can be recorded once more in the meantime.
  const isInterrupted = stepStatuses[step] === 'in-progress' && !isCurrent;
  // Only the look changes, not the stored status. With currentStep at 2 and stepStatuses[3] still
  // 'in-progress', card 3 gets the empty ring of a pending step, so the filled ring stands on no
  // card but the current one.
  const status = isInterrupted ? 'pending' : stepStatuses[step];
  const Mark = MARKS[status];
  const card = useRef<HTMLElement>(null);
  // Runs after the card is drawn with its instruction, so the taller card is what gets scrolled.
  // It depends on isCurrent alone: later redraws of the same step leave the user's scroll position
  // as it is, and 'nearest' moves nothing if the card is already in sight.
  useEffect(() => {
    if (isCurrent) card.current?.scrollIntoView({ block: 'nearest' });
  }, [isCurrent]);
  // A failure takes away the instruction but not the border or aria-current, so the user still
  // sees at which step it happened.
  return (
    <Box
      ref={card}
      component="section"
      aria-label={words('record.step', { step, title: words(`record.step-${step}`) })}
      aria-current={isCurrent ? 'step' : undefined}
      sx={{
        border: isCurrent ? 2 : 1,
        borderColor: isCurrent ? 'primary.main' : 'divider',
        borderRadius: 1,
        padding: isCurrent ? 1.5 : 1,
      }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', minHeight: 30 }}>
        <Mark fontSize="small" color={MARK_COLORS[status]} titleAccess={words(`record.is-${status}`)} />
        <Typography variant="subtitle2" component="h2" sx={{ flexGrow: 1 }}>
          {words('record.step', { step, title: words(`record.step-${step}`) })}
          {status === 'skipped' && (
            <Typography component="span" variant="inherit" sx={{ color: 'text.secondary' }}>
              {' '}
              {words('record.skipped')}
            </Typography>
          )}
        </Typography>
        <RedoButton step={step} />
      </Stack>
      {isCurrent && !failure && <Instruction step={step} pool={pool} />}
    </Box>
  );
}

/**
 * Reads the wizard itself rather than taking flags from StepCard, and draws nothing unless a redo
 * can start now.
 */
function RedoButton({ step }: { step: Step }) {
  const words = useAuthoringText();
  const { stepStatuses, stageView, isRedoInProgress, failure } = useRecordingWizard();
  const isDone = stepStatuses[step] === 'completed' || stepStatuses[step] === 'skipped';
  // Step 1 and steps beyond RESULT_STEP never get the button. A skipped step counts as done, so a
  // result that was passed over can still be recorded.
  const isRecorded = step > 1 && step <= RESULT_STEP && isDone;
  const isAtWork = stageView === 'steps' || stageView === 'tag-downloads';
  // Stands below the hooks, which React needs in the same order at each render. While one redo
  // runs, the buttons of all steps are gone, so a second cannot be started from here.
  if (!isRecorded || !isAtWork || isRedoInProgress || failure) return null;
  // The success notice is handed to redoStep as a callback. The click itself announces nothing.
  return (
    <Tooltip title={words('record.redo-hint')}>
      <Button
        size="small"
        aria-label={words('record.redo-step', { step })}
        data-testid={`record-recipe-redo-${step}`}
        onClick={() =>
          void redoStep(step, () => showNotice(words('record.recaptured', { step }), 'success', BESIDE_A_SITE))
        }
      >
        {words('record.redo')}
      </Button>
    </Tooltip>
  );
}

function Instruction({ step, pool }: { step: Step; pool: string }) {
  const words = useAuthoringText();
  // The tagging stage brings its own text and buttons, so it replaces the general layout below
  // instead of being added to it.
  if (step === TAGGING_STEP) return <TagDownloadsStage />;
  // Step 1 shows a bar without a value, which runs on without telling progress, and offers nothing
  // to click. The result step is the one that can be skipped.
  return (
    <Stack spacing={1.5} sx={{ marginTop: 1, alignItems: 'flex-start' }}>
      <Typography variant="body2" data-testid={`record-recipe-instruction-${step}`}>
        {words(`record.do-${step}`)}
      </Typography>
      {step === 1 && <LinearProgress sx={{ width: '100%' }} />}
      {step === RESULT_STEP && (
        <Button
          size="small"
          variant="outlined"
          data-testid="record-recipe-skip-step-4"
          onClick={() => void skipResult()}
        >
          {words('record.skip')}
        </Button>
      )}
      {step === REVIEW_STEP && <Review pool={pool} />}
    </Stack>
  );
}

function Review({ pool }: { pool: string }) {
  const words = useAuthoringText();
  // The same list that the tagging stage fills, so names given there appear here as they were
  // typed.
  const variants = useRecordingWizard(({ capturedVariants }) => capturedVariants);
  // Names are trimmed for display: a tag of two blanks becomes '' and falls back to the text for
  // untitled versions. Going back calls reopenVariantCapture rather than redoStep, as the review
  // step has no redo button.
  return (
    <>
      <div data-testid="record-recipe-review-summary">
        <Typography variant="caption">{words('record.will-save', { count: variants.length, pool })}</Typography>
        {variants.map(({ id, tag, previewStep }) => (
          <Typography key={id} variant="body2">
            ✓ {tag.trim() || words('record.untitled')}
            {previewStep && words('record.with-preview')}
          </Typography>
        ))}
      </div>
      <Stack direction="row" spacing={1}>
        <Button size="small" variant="contained" onClick={() => void createRecipe()}>
          {words('record.create')}
        </Button>
        <Button size="small" onClick={() => void reopenVariantCapture()}>
          {words('record.back')}
        </Button>
      </Stack>
    </>
  );
}
