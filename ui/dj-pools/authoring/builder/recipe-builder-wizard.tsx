/*
 * Runs the recipe builder for one pool and shows how it fares. The outer component owns the run:
 * it creates one for each attempt and ends it when the pool changes, the user starts over or the
 * wizard goes away. BuilderPanel reads progress from the useRecipeBuilder store and calls the run
 * for teaching and for writing anew. Progress thus comes back through the store and not through
 * return values, except for a failed teaching, which rejects and is told as a notice.
 */
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { isRefusal } from '../../../../common/failures';
import { TryAgain } from '../../../kit/answers/try-again';
import { showNotice } from '../../../kit/notice';
import { explainFailure } from '../../../locales/explain-failure';
import { useText } from '../../../locales/use-text';
import { isSignInFailure, usePoolState } from '../../pool-state';
import { type AuthoredPool, useWizardStore } from '../open-wizard';
import { useAuthoringText } from '../texts/use-authoring-text';
import { WizardFrame } from '../wizard-frame';
import { BuilderHelpMoment } from './builder-help-moment';
import { BuilderRail } from './builder-rail';
import { PreviewTable } from './preview-table';
import { RecipeBuilderRun, useRecipeBuilder } from './recipe-builder';

/** The cloud finds out from pictures of a pool's site how it is searched, and the user looks whether that is right. */
export default function RecipeBuilderWizard({ pool }: { pool: AuthoredPool }) {
  const [run, setRun] = useState<RecipeBuilderRun>();
  // Raising this number is what starting over means: the effect runs again, ends the old run and
  // begins with new pictures.
  const [attempt, setAttempt] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt begins anew.
  useEffect(() => {
    const stop = new AbortController();
    // The constructor resets the shared store. React runs the cleanup of the last effect first, so
    // the old run is already aborted and cannot write into the fresh state.
    const begun = new RecipeBuilderRun(pool, stop.signal);
    setRun(begun);
    void begun.start();
    return () => {
      // The signal is not handed to the main process, where a teaching may still be waiting for a
      // click, so it has to be told separately.
      void begun.cancelTeach();
      stop.abort();
    };
  }, [pool, attempt]);
  // Nothing shows on the first render, since the run is created in the effect.
  return run && <BuilderPanel pool={pool} run={run} onStartOver={() => setAttempt(attempt + 1)} />;
}

interface BuilderPanelProps {
  pool: AuthoredPool;
  run: RecipeBuilderRun;
  onStartOver: () => void;
}

function BuilderPanel({ pool, run, onStartOver }: BuilderPanelProps) {
  const text = useText();
  const words = useAuthoringText();
  // Taken once without subscribing, as these are functions to call and not state to show.
  const { closeWizard, openWizard } = useWizardStore.getState();
  const { phase, failure, needsHelp, result, teachState } = useRecipeBuilder();
  const isPersonWanted = usePoolState(pool.slug) === 'asks-for-person';
  const isSignInWanted = failure !== 'too-long' && isSignInFailure(failure);
  // The order decides when several hold: a check for a person comes first, then a failed sign-in,
  // then what the run asks for. A sign-in failure thus appears as help, and the error alert below
  // stays away. 'too-long' is left out beforehand because it is a plain word and not a Failure.
  const help = isPersonWanted ? 'captcha' : isSignInWanted ? 'signed-out' : needsHelp;

  // Unlike run.authorAnew, run.teach does not put its failure in the store, so it has to be caught
  // here.
  const teach = async () => {
    try {
      await run.teach({ pickedThis: words('build.picked-this'), clickRight: words('build.click-right') });
    } catch (error) {
      // Who has called it off knows.
      const isCalledOff = (error as Error).name === 'AbortError' || isRefusal(error, 'stopped');
      // Calling it off can surface in two ways, as an AbortError or as the refusal 'stopped';
      // neither deserves an error notice.
      if (!isCalledOff)
        showNotice(words('build.not-learnt', { message: explainFailure(error as Error, text) }), 'error');
    }
  };
  // The second footer button closes the wizard in either look. It saves nothing, because the run
  // itself asks for the promotion as soon as the preview is there. Teaching can be canceled just
  // while 'arming', when the click is awaited; after that the alert merely tells that it goes on.
  // Pointing and flagging are disabled during a teaching, so that two rounds do not write to the
  // store at once.
  return (
    <WizardFrame
      pool={pool}
      heading={words('build.heading')}
      label={words('build.region')}
      testId="recipe-builder-wizard"
      footer={
        <Stack direction="row" spacing={1}>
          <Button
            fullWidth
            variant="outlined"
            data-testid="recipe-builder-record-manually"
            onClick={() => void openWizard('recorder', pool.slug)}
          >
            {words('record-manually')}
          </Button>
          <Button
            fullWidth
            variant={phase === 'preview' ? 'contained' : 'outlined'}
            data-testid={phase === 'preview' ? 'recipe-builder-confirm' : 'recipe-builder-cancel'}
            aria-label={phase === 'preview' ? undefined : words(failure ? 'build.close' : 'build.cancel')}
            onClick={() => void closeWizard()}
          >
            {phase === 'preview'
              ? words(result?.verdict === 'partial' ? 'build.use-anyway' : 'build.done')
              : text(failure ? 'close' : 'cancel')}
          </Button>
        </Stack>
      }
    >
      <BuilderRail pool={pool.displayName} help={help} />
      {help && (
        <BuilderHelpMoment pool={pool} reason={help} run={run} onTeach={() => void teach()} onStartOver={onStartOver} />
      )}
      {!help && failure && (
        <Alert
          severity="error"
          data-testid="recipe-builder-error"
          sx={{ overflowWrap: 'anywhere' }}
          action={<TryAgain onClick={onStartOver} />}
        >
          {words(failure === 'too-long' ? 'build.too-long' : 'build.failed')}
          {failure !== 'too-long' && (
            <Typography variant="caption" component="p">
              {explainFailure(failure, text)}
            </Typography>
          )}
        </Alert>
      )}
      <Verdict />
      {teachState && (
        <Alert
          severity="info"
          action={
            teachState === 'arming' && (
              <Button size="small" color="inherit" onClick={() => void run.cancelTeach()}>
                {text('cancel')}
              </Button>
            )
          }
        >
          {words(teachState === 'arming' ? 'build.pointing' : 'build.learning')}
        </Alert>
      )}
      {phase === 'preview' && result && (
        <>
          <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
            <Button
              size="small"
              variant="outlined"
              disabled={teachState !== undefined}
              data-testid="recipe-builder-let-me-point"
              onClick={() => void teach()}
            >
              {words('build.point')}
            </Button>
            <Button
              size="small"
              disabled={teachState !== undefined}
              data-testid="recipe-builder-flag"
              onClick={() => void run.authorAnew()}
            >
              {words(result.verdict === 'partial' ? 'build.help-fix' : 'build.flag')}
            </Button>
          </Stack>
          {result.variants.length > 0 && <PreviewTable songs={result.variants} />}
        </>
      )}
    </WizardFrame>
  );
}

/** What the test search says of the recipe. */
function Verdict() {
  const text = useText();
  const words = useAuthoringText();
  const { result, promotionFailure } = useRecipeBuilder();
  // The run clears the result when it writes anew, so an old verdict does not stand beside new
  // work.
  if (!result) return null;
  const { verdict, stats, failedAssertions } = result;
  // Comes before the verdict: even a verified recipe is of no use to others if its promotion
  // failed.
  if (promotionFailure)
    return (
      <Alert severity="error">{words('build.not-promoted', { message: explainFailure(promotionFailure, text) })}</Alert>
    );
  if (verdict === 'verified')
    return (
      <Alert severity="success" data-testid="recipe-builder-done">
        {words('build.ready-with', { count: stats.trackCount })}
      </Alert>
    );
  // The first failed assertion chooses the words. A test search that ran out of time carries
  // 'rowCount', which gives the text 'build.rowCount' in an info alert; with no assertion it is
  // 'build.looks-off'.
  const [reason] = failedAssertions;
  return (
    <Alert severity={verdict === 'partial' ? 'warning' : 'info'} data-testid={`recipe-builder-verdict-${verdict}`}>
      <AlertTitle>{words(`build.${verdict}`)}</AlertTitle>
      {words(reason ? `build.${reason}` : 'build.looks-off')}
    </Alert>
  );
}
