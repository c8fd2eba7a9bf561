/*
 * Shows the recording wizard beside the pool's site and ties the recording to the life of this
 * component: mounting starts it, unmounting ends it. The progress itself lives in the recording
 * store, which the step cards and the buttons drive, while this component only picks what to show
 * for the present stage. On leaving, a notice tells what became of the work, because the wizard is
 * no longer there to say so.
 */
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import LinearProgress from '@mui/material/LinearProgress';
import Typography from '@mui/material/Typography';
import { useEffect, useEffectEvent } from 'react';
import { TryAgain } from '../../../kit/answers/try-again';
import { BESIDE_A_SITE, showNotice } from '../../../kit/notice';
import { explainFailure } from '../../../locales/explain-failure';
import { useText } from '../../../locales/use-text';
import { type AuthoredPool, useWizardStore } from '../open-wizard';
import { useAuthoringText } from '../texts/use-authoring-text';
import { WizardFrame } from '../wizard-frame';
import { REVIEW_STEP, STEPS } from './recording-steps';
import { createRecipe, leaveRecordingWizard, startRecordingWizard, useRecordingWizard } from './recording-wizard';
import { StepCard } from './step-card';

/** The user shows on a pool's site how it is searched, and the cloud makes a recipe of it. */
export default function RecordRecipeWizard({ pool }: { pool: AuthoredPool }) {
  const text = useText();
  const words = useAuthoringText();
  // Read without subscribing, as the action stays the same for the life of the store.
  const { closeWizard } = useWizardStore.getState();
  const { stageView, authoring, savedRecipe, recording, emptyQuery, failure } = useRecordingWizard();

  // The site's window may have been closed in the middle of it.
  const leave = useEffectEvent(() => {
    // Resets the store and says what was left: "lost" when no recipe was under way, a promise
    // while the cloud is still writing, "saved" when the recipe was already there. The last one
    // needs no notice.
    const outcome = leaveRecordingWizard();
    if (outcome === 'lost') showNotice(words('record.canceled'), 'info', BESIDE_A_SITE);
    // The promise outlives the wizard, so its notice may come long after the site was closed.
    if (outcome instanceof Promise)
      outcome.then(
        ({ id }) => showNotice(words('record.saved', { id: String(id) }), 'success'),
        (error) => showNotice(explainFailure(error, text), 'error'),
      );
  });
  // Only another pool may start this again. The effect event reads the current texts without being
  // a dependency; otherwise a change of them would run the cleanup and abort the recording.
  useEffect(() => {
    // Needs no catch: the start puts its own failures into the store, where the alert below finds
    // them.
    void startRecordingWizard(pool);
    return () => leave();
  }, [pool]);

  // A recording without a search text gets here too, though its recipe was not tried on the site.
  // The alert then says so with "record.unverified".
  const isDone = stageView === 'done';
  // A failure or a search without results leaves the stage at "authoring" or "validating", so both
  // must be ruled out or the progress bar would run on beside the error.
  const isWorking = (stageView === 'authoring' || stageView === 'validating') && !failure && emptyQuery === undefined;
  return (
    <WizardFrame
      pool={pool}
      heading={words('record.heading')}
      testId="record-recipe-wizard"
      footer={
        <Button
          fullWidth
          variant={isDone ? 'contained' : 'outlined'}
          data-testid="record-recipe-close"
          onClick={() => void closeWizard()}
        >
          {isDone ? words('build.done') : words(authoring ? 'record.close' : 'record.cancel')}
        </Button>
      }
    >
      {failure && (
        <Alert severity="error" sx={{ overflowWrap: 'anywhere' }} action={<CreateAgain />}>
          {explainFailure(failure, text)}
        </Alert>
      )}
      {emptyQuery !== undefined && (
        <Alert severity="error">{words('record.nothing-found', { query: emptyQuery, pool: pool.displayName })}</Alert>
      )}
      {!isDone && STEPS.map((step) => <StepCard key={step} step={step} pool={pool.displayName} />)}
      {isWorking && (
        <div>
          <Typography gutterBottom>{words(`record.${stageView}`)}</Typography>
          <LinearProgress />
        </div>
      )}
      {isDone && (
        <Alert severity="success">
          <AlertTitle>{words('record.saved', { id: String(savedRecipe?.id) })}</AlertTitle>
          {words(recording?.capturedQuery?.trim() ? 'record.success' : 'record.unverified')}
        </Alert>
      )}
    </WizardFrame>
  );
}

/** Nothing of a finished recording is lost when the cloud does not answer. */
function CreateAgain() {
  // Either the finished recording is kept and only the cloud is asked again, or the recording is
  // still open at the review step and can be finished now. A failure in an earlier step clears the
  // recording's id, so there is nothing to try again.
  const canTry = useRecordingWizard(({ recording, recordingId, currentStep }) =>
    Boolean(recording || (recordingId && currentStep === REVIEW_STEP)),
  );
  if (!canTry) return null;
  return <TryAgain onClick={createRecipe} />;
}
