/*
 * Loads the active recipe of a pool and lets the user change its selectors, try them and save
 * them. The outer component owns the query and shows the form only when no request is under way;
 * the form then starts from the recipe, or from a draft that was left behind. Drafts live outside
 * the components, so they outlast the unmounting that folding the editor away brings. The same
 * cleaned selectors go to the test and to the save.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import MenuItem from '@mui/material/MenuItem';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { SearchSubmitStrategy } from '../../../../common/dj-pool-recipes';
import { TryAgain } from '../../../kit/answers/try-again';
import { Waiting } from '../../../kit/answers/waiting';
import { showNotice } from '../../../kit/notice';
import { explainFailure } from '../../../locales/explain-failure';
import { useText } from '../../../locales/use-text';
import { fetchActiveRecipe, type ServerRecipe } from '../../pool-cloud';
import { usePoolName } from '../../pool-state';
import { useDjPoolStore } from '../../store/dj-pool-store';
import { saveRecipe } from '../recipe-cloud';
import english from '../texts/en';
import { type AuthoringKey, useAuthoringText } from '../texts/use-authoring-text';
import {
  fieldsOf,
  isSelector,
  type RecipeFields,
  recipeSelectorFields,
  selectorsOf,
  submitStrategyOptions,
} from './recipe-fields';
import { RecipeTest } from './recipe-test';

/** Corrects by hand how the cloud says that a pool's site is searched. */
export function RecipeEditor({ slug }: { slug: string }) {
  const text = useText();
  const words = useAuthoringText();
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ['dj-pools-recipe', slug],
    // TanStack Query takes undefined for a failed query, so a pool without a recipe has to answer
    // null. It is turned back into undefined for the form.
    queryFn: async ({ signal }) => (await fetchActiveRecipe(slug, signal)) ?? null,
    gcTime: 0,
    // What comes anew takes the place of what the user has typed.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  // By isFetching and not by isPending, a retry takes the form away too. The form reads its recipe
  // only when it mounts, so it must mount anew to take over what the retry has brought.
  if (isFetching) return <Waiting>{words('editor.loading')}</Waiting>;
  const retry = <TryAgain onClick={refetch} />;
  return (
    <Stack spacing={2} sx={{ paddingTop: 1 }}>
      {error && (
        <Alert severity="warning" action={retry}>
          {words('editor.not-loaded', { message: explainFailure(error, text) })} {words('editor.no-save')}
        </Alert>
      )}
      {/* Over the recipe that is not known, nobody writes the guesses of the catalogue. */}
      <RecipeForm slug={slug} recipe={data ?? undefined} canSave={!error} />
    </Stack>
  );
}

/** What was changed and not saved, by pool, with the recipe that it began with. The editor goes whenever the site does. */
const drafts = new Map<string, { recipe: string; fields: RecipeFields }>();

interface RecipeFormProps {
  slug: string;
  recipe: ServerRecipe | undefined;
  /**
   * False after a failed load. The fields can still be filled in and tested then.
   */
  canSave: boolean;
}

function RecipeForm({ slug, recipe, canSave }: RecipeFormProps) {
  const text = useText();
  const words = useAuthoringText();
  const pool = usePoolName(slug);
  const summary = useDjPoolStore(({ supportedPools }) => supportedPools.find((one) => one.slug === slug));
  // The draft is compared with this text to see whether the recipe is still the one it began with.
  // Without a recipe it is undefined on both sides, so such a draft is found again as well.
  const original = JSON.stringify(recipe);
  // Runs once per mount. A draft that began with another recipe is passed over, since saving it
  // would put old values over newer ones.
  const [fields, setFields] = useState(() => {
    const draft = drafts.get(slug);
    return draft && draft.recipe === original ? draft.fields : fieldsOf(recipe, summary);
  });
  // The draft is written with each change and not on unmount, so there is no moment at which
  // closing the site loses what was typed.
  const change = (values: Partial<RecipeFields>) => {
    const changed = { ...fields, ...values };
    drafts.set(slug, { recipe: original, fields: changed });
    setFields(changed);
  };
  const [isSaving, setIsSaving] = useState(false);
  const selectors = selectorsOf(fields);
  // The form has no field for this, so it is handed on as it came. Saving without it would drop
  // what the cloud had.
  const extractionSchema = recipe?.extractionSchema ?? {};
  // Empty fields are no mistake: selectorsOf has left them out, so they are undefined here and are
  // not checked.
  const wrong = recipeSelectorFields.filter((field) => selectors[field] && !isSelector(selectors[field]));

  const save = async () => {
    setIsSaving(true);
    try {
      await saveRecipe(slug, { selectors, extractionSchema });
      // Only after the cloud has accepted it. When saving fails, the draft stays and the user can
      // try again, even after closing the editor.
      drafts.delete(slug);
      showNotice(words('editor.saved', { pool }), 'success');
    } catch (error) {
      showNotice(words('editor.not-saved', { message: explainFailure(error as Error, text) }), 'error');
    } finally {
      setIsSaving(false);
    }
  };
  // Not each field has a hint. The English texts are looked through for a key such as
  // "editor.titleSelector-hint", and a field without one gets no helper text.
  const hintOf = (field: string) => {
    const key = `editor.${field}-hint`;
    return key in english ? words(key as AuthoringKey) : undefined;
  };
  return (
    <>
      <TextField
        select
        size="small"
        label={words('editor.strategy')}
        helperText={words('editor.strategy-hint')}
        value={fields.searchSubmitStrategy}
        onChange={({ target }) => change({ searchSubmitStrategy: target.value as SearchSubmitStrategy })}
      >
        {submitStrategyOptions.map((option) => (
          <MenuItem key={option} value={option}>
            {words(`editor.${option}`)}
          </MenuItem>
        ))}
      </TextField>
      {recipeSelectorFields.map((field) => (
        <TextField
          key={field}
          fullWidth
          size="small"
          label={words(`editor.${field}`)}
          error={wrong.includes(field)}
          helperText={wrong.includes(field) ? words('editor.no-selector') : hintOf(field)}
          value={fields[field]}
          slotProps={{ htmlInput: { spellCheck: false, autoCapitalize: 'off' } }}
          onChange={({ target }) => change({ [field]: target.value })}
        />
      ))}
      <Divider />
      <RecipeTest slug={slug} summary={summary} recipe={{ selectors, extractionSchema }}>
        <Button
          variant="contained"
          loading={isSaving}
          loadingPosition="start"
          disabled={!canSave || wrong.length > 0}
          onClick={() => void save()}
        >
          {words('editor.save')}
        </Button>
      </RecipeTest>
    </>
  );
}
