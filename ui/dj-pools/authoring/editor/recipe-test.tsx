/*
 * Tries the recipe that is being edited on the pool's site, with an artist and a title that the
 * user types. The recipe is first brought into the form that a search can use, then the main
 * process searches by it, and the outcome is shown as an error, a warning or a few samples of what
 * matched. Nothing is saved here; the button for that comes in from the editor as a child.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type FormEvent, type ReactNode, useState } from 'react';
import type { AuthoredRecipe } from '../../../../common/dj-pool-authoring';
import type { PoolSearchVariant, PoolSummary } from '../../../../common/dj-pool-recipes';
import { askMain } from '../../../kit/ask-main';
import { explainFailure } from '../../../locales/explain-failure';
import { useText } from '../../../locales/use-text';
import { normalizeServerRecipe } from '../../normalize-server-recipe';
import { useAuthoringText } from '../texts/use-authoring-text';

/**
 * Limits only the samples that are listed. The count above them is that of all matches.
 */
const MOST_SAMPLES = 4;

interface RecipeTestProps {
  slug: string;
  summary: PoolSummary | undefined;
  recipe: AuthoredRecipe;
  /** Further buttons. */
  children: ReactNode;
}

/**
 * At most one of the three is set, as each setState replaces the whole object. A new run thereby
 * clears the last outcome.
 */
type TestState = { isRunning?: true; variants?: PoolSearchVariant[]; error?: string };

/** Searches the site that is shown by a recipe that nobody else has yet. */
export function RecipeTest({ slug, summary, recipe, children }: RecipeTestProps) {
  const text = useText();
  const words = useAuthoringText();
  const [track, setTrack] = useState({ artist: '', title: '' });
  // Variants stay undefined until a search has answered. An empty list is an answer too, and gets
  // the warning that nothing matched.
  const [{ isRunning = false, variants, error }, setState] = useState<TestState>({});

  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void run();
  };
  const run = async () => {
    // The catalogue's entry is needed to complete the recipe, so without one there is no search at
    // all.
    if (!summary) return setState({ error: words('editor.unknown-pool') });
    const usable = normalizeServerRecipe(recipe.selectors, recipe.extractionSchema, summary);
    // Stops a recipe that lacks something before the site is asked, so that the user reads that it
    // is incomplete and not that nothing was found.
    if (!usable) return setState({ error: words('editor.incomplete') });
    // The test button shows that it is loading and is disabled meanwhile, which also keeps the
    // Enter key from submitting a second search.
    setState({ isRunning: true });
    try {
      // Uses the recipe and the track as they were on submit. What is typed during the search
      // counts from the next one on.
      setState({ variants: await askMain('dj:pools:search-track', { slug, ...track, recipe: usable }) });
    } catch (failure) {
      setState({ error: explainFailure(failure as Error, text) });
    }
  };
  return (
    <Stack component="form" spacing={2} onSubmit={submit}>
      <Typography variant="subtitle2" component="h2">
        {words('editor.test-heading')}
      </Typography>
      <Stack direction="row" spacing={1}>
        {(['artist', 'title'] as const).map((name) => (
          <TextField
            key={name}
            size="small"
            required={name === 'title'}
            label={words(`editor.${name}`)}
            value={track[name]}
            onChange={({ target }) => setTrack({ ...track, [name]: target.value })}
          />
        ))}
      </Stack>
      {error && <Alert severity="error">{error}</Alert>}
      {variants?.length === 0 && <Alert severity="warning">{words('editor.nothing-matched')}</Alert>}
      {variants && variants.length > 0 && (
        <Alert severity="success">
          {words('editor.matched', { count: variants.length })}
          {variants.slice(0, MOST_SAMPLES).map(({ id, artist, title, variantLabel }) => (
            <Typography key={id} variant="caption" component="p">
              {artist} — {title} [{variantLabel}]
            </Typography>
          ))}
        </Alert>
      )}
      <Stack direction="row" spacing={1}>
        <Button type="submit" variant="outlined" loading={isRunning} loadingPosition="start">
          {words('editor.test')}
        </Button>
        {children}
      </Stack>
    </Stack>
  );
}
