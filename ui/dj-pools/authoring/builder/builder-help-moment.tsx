/*
 * Shows why the builder is stuck and offers the step that fits the reason: another artist,
 * pointing at a song, or the pool's window with a fresh start. The two ways to go on differ in
 * cost: run.authorAnew works from the pictures already taken, while onStartOver is for a site that
 * has changed since. The search term is kept in the useRecipeBuilder store, from which the run
 * reads it.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import type { FormEvent } from 'react';
import { useDjPoolStore } from '../../store/dj-pool-store';
import type { AuthoredPool } from '../open-wizard';
import { useAuthoringText } from '../texts/use-authoring-text';
import { type HelpReason, type RecipeBuilderRun, useRecipeBuilder } from './recipe-builder';

interface BuilderHelpMomentProps {
  pool: AuthoredPool;
  reason: HelpReason;
  run: RecipeBuilderRun;
  onTeach: () => void;
  /** The site is another one now than in the pictures. */
  onStartOver: () => void;
}

/** What the builder cannot do without the user. */
export function BuilderHelpMoment({ pool, reason, run, onTeach, onStartOver }: BuilderHelpMomentProps) {
  const words = useAuthoringText();
  // teachState is set from arming until the taught recipe is checked, so the button stays disabled
  // and no second teaching begins from here in that time.
  const isTeaching = useRecipeBuilder(({ teachState }) => teachState !== undefined);
  return (
    <Alert severity={reason === 'no-results' ? 'info' : 'warning'} data-testid="recipe-builder-help-moment">
      {words(`help.${reason}`, { pool: pool.displayName })}
      <Stack spacing={1} sx={{ marginTop: 1, alignItems: 'flex-start' }}>
        {reason === 'no-results' && <OtherArtist run={run} />}
        {reason === 'wrong-match' && (
          <Button size="small" variant="contained" disabled={isTeaching} onClick={onTeach}>
            {words('build.point')}
          </Button>
        )}
        {reason !== 'no-results' && reason !== 'wrong-match' && (
          <>
            {/* It may lie behind other windows. */}
            <Button
              size="small"
              variant="contained"
              onClick={() => void useDjPoolStore.getState().showPoolWindow(pool.slug)}
            >
              {words(reason === 'captcha' ? 'help.open-check' : 'help.show-website')}
            </Button>
            <Button size="small" onClick={onStartOver}>
              {words(reason === 'captcha' ? 'help.solved' : 'help.signed-in')}
            </Button>
          </>
        )}
      </Stack>
    </Alert>
  );
}

/**
 * After the first empty search there is just another try; from the second in a row on (emptyCount
 * 2) the user may also dismiss the help.
 */
function OtherArtist({ run }: { run: RecipeBuilderRun }) {
  const words = useAuthoringText();
  const { searchTerm, emptyCount } = useRecipeBuilder();
  const tryAgain = (event: FormEvent) => {
    event.preventDefault();
    // A blank field does nothing, as the run would otherwise fall back to its own default artist.
    // The term needs no passing on: the field has already written it to the store.
    if (searchTerm.trim()) void run.authorAnew();
  };
  return (
    <form onSubmit={tryAgain}>
      <TextField
        size="small"
        label={words('help.artist')}
        value={searchTerm}
        onChange={({ target }) => useRecipeBuilder.setState({ searchTerm: target.value })}
      />
      <Stack direction="row" spacing={1} sx={{ marginTop: 1 }}>
        <Button type="submit" size="small" variant="contained">
          {words('help.try-again')}
        </Button>
        {emptyCount > 1 && (
          <Button size="small" onClick={run.dismissHelp}>
            {words('help.stop')}
          </Button>
        )}
      </Stack>
    </form>
  );
}
