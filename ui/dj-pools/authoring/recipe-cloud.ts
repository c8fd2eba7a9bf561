/*
 * Holds the requests about recipes that go to the cloud: to have one written from a recording,
 * from pictures or from a taught example, to save one, and to promote one. Requests that bring
 * back a recipe check the answer against a schema, so a malformed one fails here and not later in
 * a wizard; the others wait only for success.
 */
import { z } from 'zod';
import type { AuthoredRecipe, RecipeRecording, StageCapture, TeachCapture } from '../../../common/dj-pool-authoring';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { askCloud, sendToCloud } from '../../services/api';

/** The cloud's author of recipes. What it has written is tried on the site before anybody else searches by it. */

const textsSchema = z.record(z.string(), z.unknown()).nullish();
/**
 * Loose, so that fields not named here survive the parsing. Both parts may be null or absent, and
 * whoever uses them has to reckon with that.
 */
const rederivedSchema = z.looseObject({ selectors: textsSchema, extractionSchema: textsSchema });
/**
 * The id may be a number or a string. It is made a string only where it goes into a path.
 */
const authoredSchema = rederivedSchema.extend({ id: z.union([z.string(), z.number()]) });

export type SavedRecipe = z.infer<typeof authoredSchema>;

interface PoolSite {
  displayName: string;
  homepageUrl: string;
}

/**
 * Segments and not a finished path: for the slug "abc", an author request goes to dj-pools, abc,
 * recipes, author.
 */
const recipesOf = (slug: string) => ['dj-pools', slug, 'recipes'];

/**
 * The signal is optional here alone. The recording wizard passes none, so the cloud goes on
 * writing after the wizard is closed and the outcome can still be told.
 */
export function authorRecipe(slug: string, capture: RecipeRecording, signal?: AbortSignal): Promise<SavedRecipe> {
  const body = { capture };
  return askCloud(authoredSchema, [...recipesOf(slug), 'author'], { body, signal, failure: 'Failed to author recipe' });
}

export function authorRecipeVision(
  slug: string,
  body: PoolSite & { stages: StageCapture[] },
  signal: AbortSignal,
): Promise<SavedRecipe> {
  const path = [...recipesOf(slug), 'author-vision'];
  return askCloud(authoredSchema, path, { body, signal, failure: 'Failed to author recipe' });
}

export function rederiveRecipe(
  slug: string,
  body: PoolSite & TeachCapture & { query: WantedTrack },
  signal: AbortSignal,
): Promise<AuthoredRecipe> {
  const path = [...recipesOf(slug), 'rederive'];
  // Checked by the schema without an id, so what comes back cannot be handed to promoteRecipe.
  return askCloud(rederivedSchema, path, { body, signal, failure: 'Failed to re-derive recipe' });
}

/** What a song that the user pointed at has led to, with the search that proves it. */
interface TaughtRecipe extends AuthoredRecipe {
  query: string;
  variantsSnapshot: PoolSearchVariant[];
  exampleSignature: string;
}

export async function teachVerifiedRecipe(slug: string, body: TaughtRecipe): Promise<void> {
  await sendToCloud([...recipesOf(slug), 'teach-verified'], { body, failure: 'Failed to save taught recipe' });
}

export async function saveRecipe(slug: string, { selectors, extractionSchema }: AuthoredRecipe): Promise<void> {
  // Picked out one by one, so that other fields on the caller's object, such as an id, are not
  // sent along.
  const body = { selectors, extractionSchema };
  await sendToCloud(recipesOf(slug), { body, failure: 'Failed to save recipe' });
}

/** From now on everybody searches by it. */
export async function promoteRecipe(slug: string, recipeId: SavedRecipe['id']): Promise<void> {
  // Puts the status into the message, as in "Failed to promote recipe (409 Conflict)".
  const failure = ({ status, statusText }: { status: number; statusText: string }) =>
    `Failed to promote recipe (${status} ${statusText})`;
  // There is no body: the id in the path says all, and the method is named outright.
  await sendToCloud([...recipesOf(slug), String(recipeId), 'promote'], { method: 'POST', failure });
}
