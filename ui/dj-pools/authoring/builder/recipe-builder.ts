/*
 * Takes pictures of a pool's site, has the cloud write a recipe from them, tries it with a test
 * search and promotes it if that finds songs and passes. The state lives in one store for the
 * whole module, while a RecipeBuilderRun holds just its pool and signal. `start`, `authorAnew` and
 * `teach` lead to #apply, which shows a result and decides on help and promotion. After the
 * constructor's reset, changes go through #write, which goes quiet once the signal is aborted, so
 * a new run is to be created after the old one has ended.
 */
import { create } from 'zustand';
import {
  type AuthoredRecipe,
  type BuilderStage,
  type EmptyReason,
  type PreviewValidationResult,
  type StageCapture,
  type TeachWords,
  WIDELY_STOCKED_ARTIST,
} from '../../../../common/dj-pool-authoring';
import { type Failure, failureOf } from '../../../../common/failures';
import { askMain } from '../../../kit/ask-main';
import { useDjPoolStore } from '../../store/dj-pool-store';
import type { AuthoredPool } from '../open-wizard';
import {
  authorRecipeVision,
  promoteRecipe,
  rederiveRecipe,
  type SavedRecipe,
  teachVerifiedRecipe,
} from '../recipe-cloud';
import { isAmong, signatureOf } from './signature-match';

const BUILDER_CAPTURE_STAGES: readonly BuilderStage[] = ['login', 'post-login', 'search-typed', 'results'];
const AUTHOR_LIMIT_MS = 90_000;
const VALIDATE_LIMIT_MS = 75_000;
/** Such a row is the whole page. */
const WHOLE_PAGE = ['body', 'html', '*', ':root'];

export type StageStatus = 'pending' | 'capturing' | 'captured' | 'errored';
/**
 * A round moves from left to right up to 'preview', and 'error' can take the place of a later
 * step. Teaching leaves the phase alone until its result is applied.
 */
type BuilderPhase = 'capturing' | 'authoring' | 'validating' | 'preview' | 'error';
export type HelpReason = 'signed-out' | 'captcha' | 'wrong-page' | 'wrong-match' | 'no-results';

interface RecipeBuilder {
  stageStatuses: Record<BuilderStage, StageStatus>;
  phase: BuilderPhase;
  failure: Failure | 'too-long' | undefined;
  /**
   * Kept after the recipe is written, so that authorAnew can do without new pictures.
   */
  captures: StageCapture[];
  /** Nobody searches by a recipe that could not be made the pool's own. */
  promotionFailure: Failure | undefined;
  /** What the last test search has brought. */
  result: PreviewValidationResult | undefined;
  needsHelp: HelpReason | undefined;
  teachState: 'arming' | 're-deriving' | 'verifying' | undefined;
  /** An artist that the pool has for sure. */
  searchTerm: string;
  /** Test searches in a row that found nothing. */
  emptyCount: number;
  /**
   * Stays true until a new run resets the store, so a later teaching in vain has the recipe
   * written anew.
   */
  hasTaughtInVain: boolean;
}

/**
 * Fields without a value are listed as undefined because `set` merges: a key left out would keep
 * what the last run put there.
 */
const IDLE: RecipeBuilder = {
  stageStatuses: { login: 'pending', 'post-login': 'pending', 'search-typed': 'pending', results: 'pending' },
  phase: 'capturing',
  failure: undefined,
  captures: [],
  promotionFailure: undefined,
  result: undefined,
  needsHelp: undefined,
  teachState: undefined,
  searchTerm: '',
  emptyCount: 0,
  hasTaughtInVain: false,
};

/** How far the cloud is with a recipe that it makes from pictures of the pool's site. */
export const useRecipeBuilder = create<RecipeBuilder>()(() => IDLE);

const { getState: get, setState: set } = useRecipeBuilder;

const HELP_FOR: Record<EmptyReason, HelpReason> = {
  'clean-empty': 'no-results',
  'signed-out': 'signed-out',
  challenge: 'captcha',
  'wrong-page': 'wrong-page',
};

/** Nothing came back in time, so nothing is known. */
const UNKNOWN: PreviewValidationResult = {
  variants: [],
  ok: false,
  verdict: 'unverifiable',
  stats: { rowCount: 0, trackCount: 0, titleFilledRatio: 0, artistFilledRatio: 0, distinctTitleRatio: 0 },
  failedAssertions: ['rowCount'],
};

/** Makes a recipe for one pool. It ends with its signal, and writes nothing after that. */
export class RecipeBuilderRun {
  readonly #pool: AuthoredPool;
  readonly #signal: AbortSignal;

  constructor(pool: AuthoredPool, signal: AbortSignal) {
    this.#pool = pool;
    this.#signal = signal;
    set(IDLE);
  }

  /** From the first picture on. */
  readonly start = () =>
    this.#orFail(async () => {
      const { slug } = this.#pool;
      useDjPoolStore.getState().dismissCaptcha(slug);
      for (const stage of BUILDER_CAPTURE_STAGES) {
        this.#setStage(stage, 'capturing');
        try {
          const capture = await askMain('dj:pools:builder:capture-stage', { slug, stage });
          this.#write({ captures: [...get().captures, capture] });
        } catch (error) {
          // Marked before rethrowing, so the rail can show where it stopped; #orFail then sets the
          // phase.
          this.#setStage(stage, 'errored');
          throw error;
        }
        this.#setStage(stage, 'captured');
        // After an abort #write does nothing, but the loop would go on asking for pictures.
        this.#signal.throwIfAborted();
      }
      await this.#author();
    });

  /** From the same pictures. */
  readonly authorAnew = () => this.#orFail(() => this.#author());

  readonly dismissHelp = () => this.#write({ needsHelp: undefined });

  /** The user clicks the right song on the site, and the cloud learns from it. */
  async teach(words: TeachWords): Promise<void> {
    const { slug, displayName, homepageUrl } = this.#pool;
    this.#write({ teachState: 'arming' });
    try {
      const taught = await askMain('dj:pools:builder:teach-arm', { slug, ...this.#guess(), words });
      this.#signal.throwIfAborted();
      const exampleSignature = signatureOf(taught.taughtExample);
      this.#write({ teachState: 're-deriving' });
      // The signature is the text of the whole row, not split into artist and title, so it is sent
      // as the title alone.
      const query = { artist: '', title: exampleSignature };
      const recipe = await rederiveRecipe(slug, { displayName, homepageUrl, ...taught, query }, this.#signal);
      this.#write({ teachState: 'verifying' });
      const result = await this.#validate(recipe);
      this.#signal.throwIfAborted();
      // Brought into one form for the comparison: " BODY " becomes "body" and is found in
      // WHOLE_PAGE.
      const rows = String(recipe.selectors?.resultRowSelector ?? '')
        .trim()
        .toLowerCase();
      // A good verdict is not enough: the clicked song has to be among those found, and the row
      // must not be the whole page, which would contain that song in any case.
      if (result.verdict === 'verified' && isAmong(exampleSignature, result.variants) && !WHOLE_PAGE.includes(rows)) {
        const proof = { query: this.#query, variantsSnapshot: result.variants, exampleSignature };
        await teachVerifiedRecipe(slug, { ...recipe, ...proof });
        // No id is passed, so #apply does not promote a recipe that teachVerifiedRecipe has just
        // sent.
        this.#apply(result);
        return;
      }
      // Read before the next line sets it, or the first failure would already count as the second.
      const isSecond = get().hasTaughtInVain;
      this.#write({ hasTaughtInVain: true, needsHelp: 'wrong-match', teachState: undefined });
      // teachState is cleared above because the finally block waits for this round to end.
      if (isSecond) await this.authorAnew();
    } finally {
      this.#write({ teachState: undefined });
    }
  }

  readonly cancelTeach = () => askMain('dj:pools:builder:teach-cancel', { slug: this.#pool.slug });

  get #query(): string {
    return get().searchTerm.trim() || WIDELY_STOCKED_ARTIST;
  }

  /** The row of the first song that was found. */
  #guess() {
    const [song] = get().result?.variants ?? [];
    const guessRowIndex = song?.rowIndex ?? 0;
    // Row indexes count from 0 and nth-of-type from 1. With rowIndex 1 and "table
    // tr:nth-of-type(2) td a", the match is at 8 and the guess is "table tr". Without a song or a
    // match the selector is empty.
    const end = song?.downloadTriggerSelector.indexOf(`:nth-of-type(${guessRowIndex + 1}) `) ?? -1;
    return { guessRowSelector: song && end > 0 ? song.downloadTriggerSelector.slice(0, end) : '', guessRowIndex };
  }

  async #author(): Promise<void> {
    const { slug, displayName, homepageUrl } = this.#pool;
    this.#write({
      phase: 'authoring',
      failure: undefined,
      needsHelp: undefined,
      result: undefined,
      promotionFailure: undefined,
    });
    const timeOut = AbortSignal.timeout(AUTHOR_LIMIT_MS);
    const body = { displayName, homepageUrl, stages: get().captures };
    let recipe: SavedRecipe;
    try {
      recipe = await authorRecipeVision(slug, body, AbortSignal.any([this.#signal, timeOut]));
    } catch (error) {
      // Tells the time limit from other failures, which go on to #orFail.
      if (!timeOut.aborted) throw error;
      this.#write({ phase: 'error', failure: 'too-long' });
      return;
    }
    this.#write({ phase: 'validating' });
    // The third argument of setTimeout is handed to resolve. Losing the race does not stop the
    // test search; its late answer is just ignored.
    const limit = new Promise<PreviewValidationResult>((resolve) => setTimeout(resolve, VALIDATE_LIMIT_MS, UNKNOWN));
    this.#apply(await Promise.race([this.#validate(recipe), limit]), recipe.id);
  }

  #validate({ selectors, extractionSchema }: AuthoredRecipe): Promise<PreviewValidationResult> {
    const { slug, homepageUrl } = this.#pool;
    const recipe = { selectors: selectors ?? {}, extractionSchema: extractionSchema ?? {} };
    return askMain('dj:pools:builder:validate-preview', { slug, ...recipe, query: this.#query, homepageUrl });
  }

  /** A recipe that has just been written and finds songs is the one that everybody searches by from now on. */
  #apply(result: PreviewValidationResult, recipeId?: SavedRecipe['id']): void {
    // #write would keep quiet by itself, but the promotion below would still be sent.
    if (this.#signal.aborted) return;
    const hasSongs = result.variants.length > 0;
    this.#write({
      result,
      phase: 'preview',
      emptyCount: hasSongs ? 0 : get().emptyCount + 1,
      needsHelp: result.emptyReason && !hasSongs ? HELP_FOR[result.emptyReason] : undefined,
    });
    // Not awaited, so the preview shows at once and a failure is added later. Songs alone do not
    // suffice: `ok` has to hold too.
    if (hasSongs && result.ok && recipeId !== undefined)
      promoteRecipe(this.#pool.slug, recipeId).catch((error) => {
        console.warn('[dj-pools] failed to promote authored recipe', error);
        this.#write({ promotionFailure: failureOf(error) });
      });
  }

  /**
   * Failures end in the store, which is why callers may drop the promise.
   */
  async #orFail(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.#write({ phase: 'error', failure: failureOf(error) });
    }
  }

  #setStage(stage: BuilderStage, status: StageStatus): void {
    // Copies the current map, so the other stages keep their status and IDLE is not changed.
    this.#write({ stageStatuses: { ...get().stageStatuses, [stage]: status } });
  }

  #write(change: Partial<RecipeBuilder>): void {
    if (!this.#signal.aborted) set(change);
  }
}
