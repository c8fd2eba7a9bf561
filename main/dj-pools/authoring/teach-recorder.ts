/*
 * Turns one click of the user into an example of the right row. captureTaughtRow lays an overlay
 * over the page through observeUser, gets back the clicked element with its parents and siblings,
 * and has the results page captured. buildExemplarPacket then picks the row around the click and
 * describes the target relative to it. One flag keeps a second capture from starting meanwhile.
 */
import type {
  GuessedRow,
  ObservedElement,
  SerializedElement,
  TaughtExample,
  TeachCapture,
  TeachWords,
  VariantCell,
} from '../../../common/dj-pool-authoring';
import { StoppedError } from '../../jobs';
import type { PoolSession } from '../sites/pool-session';
import { buildObserver, VARIANT_CELL_FINDER } from './page-library';
import type { RecipeRecorder } from './recipe-recorder';
import { observeUser } from './site-observer';
import type { RecipeBuilderCapture } from './stage-captures';

type TeachGuess = GuessedRow & { words: TeachWords };

interface TaughtClick extends ObservedElement {
  target: SerializedElement;
  detectedVariantCells: VariantCell[];
  clickedVariantCellIndex: number;
}

/** Lets the user point at the right song on a pool's site, when the application took another one for it. */
export class TeachRecorder {
  /**
   * Set before the first await of captureTaughtRow, so two calls cannot both pass the check, and
   * reset in its finally, so a failure does not block the next attempt.
   */
  #isInFlight = false;
  readonly #recorder: RecipeRecorder;
  readonly #captures: RecipeBuilderCapture;

  constructor(recorder: RecipeRecorder, captures: RecipeBuilderCapture) {
    this.#recorder = recorder;
    this.#captures = captures;
  }

  /** Answers when the user has clicked. */
  async captureTaughtRow(session: PoolSession, guess: TeachGuess, signal: AbortSignal): Promise<TeachCapture> {
    // A recording waits for the user's clicks as well, so the two must not run at the same time.
    if (this.#recorder.isRecording) throw new Error('Cannot start teaching: a recording is already in flight.');
    if (this.#isInFlight) throw new Error('Cannot start teaching: a teach capture is already in flight.');
    const { slug } = session.pool;
    if (!session.site.isShown) throw new Error(`Pool view not open for slug=${slug}; open the pool first.`);
    this.#isInFlight = true;
    try {
      const click = await observeUser<TaughtClick>(session, (limit) => buildTeachOverlayScript(guess, limit), signal);
      // observeUser answers nothing both when it was called off and when time ran out. Asking the
      // signal first tells a stop from a failure.
      if (signal.aborted) throw new StoppedError();
      if (!click) throw new Error('Teaching ended before a song was picked (cancelled or timed out).');
      const resultsStage = await this.#captures.captureStage(session, 'results');
      const { htmlCleaned: resultsHtmlCleaned, screenshotPngBase64 } = resultsStage;
      return {
        taughtExample: { ...buildExemplarPacket(click), resultsHtmlCleaned, screenshotPngBase64 },
        resultsStage,
      };
    } finally {
      this.#isInFlight = false;
    }
  }
}

/** Outlines what the application took for the song, and takes the next click away from the page. */
function buildTeachOverlayScript({ guessRowSelector, guessRowIndex, words }: TeachGuess, timeoutMs: number): string {
  // Texts and the selector go in through JSON.stringify, so quotes in them cannot break the
  // script. The row index becomes a whole number from 0 up: 2.7 gives 2, while -1 and NaN give 0.
  // An index past the end falls back to the first row, and without any row only the banner is
  // shown. The overlay lets pointer events through, so the click still meets the element beneath
  // it.
  return buildObserver(
    timeoutMs,
    `${VARIANT_CELL_FINDER}
  const show = (text, style) => {
    const element = document.createElement('div');
    element.textContent = text;
    Object.assign(element.style, { position: 'fixed', zIndex: 2147483647, pointerEvents: 'none', font: '600 14px system-ui', ...style });
    document.documentElement.append(element);
    cleanUps.push(() => element.remove());
  };
  const rows = attempt(() => [...document.querySelectorAll(${JSON.stringify(guessRowSelector)})], []);
  const row = rows[${Math.max(0, Math.floor(guessRowIndex) || 0)}] ?? rows[0];
  if (row) {
    row.scrollIntoView({ block: 'center' });
    const { left, top, width, height } = row.getBoundingClientRect();
    const place = { left: left + 'px', top: top + 'px', width: width + 'px', height: height + 'px' };
    show('', { ...place, zIndex: 2147483646, boxSizing: 'border-box', border: '3px dashed #d97706', borderRadius: '8px' });
    show(${JSON.stringify(words.pickedThis)}, { left: place.left, top: top - 22 + 'px', color: 'white', background: '#b45309', padding: '0 8px', borderRadius: '4px' });
  }
  show(${JSON.stringify(words.clickRight)}, { left: 0, right: 0, top: 0, padding: '12px', textAlign: 'center', color: 'white', background: '#1d4ed8', fontSize: '18px' });
  takeClicks((target) => {
    const seen = observed(target);
    const { cells, clickedCellIndex } = findVariantCells(target);
    settle(seen && { ...seen, detectedVariantCells: cells, clickedVariantCellIndex: clickedCellIndex });
  });`,
  );
}

/** What the cloud needs to tell the song's row from all else on the page. */
export function buildExemplarPacket(
  click: TaughtClick,
): Omit<TaughtExample, 'resultsHtmlCleaned' | 'screenshotPngBase64'> {
  const { target, parents, siblings, detectedVariantCells, clickedVariantCellIndex } = click;
  // The first parent that looks like a row wins, then the first that is neither table nor body,
  // and at last the clicked element itself. Parents td, tr, table give the tr.
  const row =
    parents.find(isRowLike) ?? parents.find(({ tagName }) => tagName !== 'table' && tagName !== 'body') ?? target;
  // The count covers all siblings, while at most three of them go along as samples.
  return {
    target,
    parents,
    siblings,
    candidateRow: { outerHTML: row.outerHTML, cssPath: row.cssPath },
    rowRelativeCssPath: pathWithin(row, target),
    peerEvidence: { count: siblings.length, samples: siblings.slice(0, 3) },
    variant: { detectedVariantCells, clickedVariantCellIndex },
  };
}

function isRowLike({ tagName, attrs }: SerializedElement): boolean {
  // The word must stand alone between blanks, hyphens, underscores or the ends: "song-item"
  // matches, "items" and "arrow" do not.
  const isNamedRow = /(^|[\s_-])(row|track-row|result-row|item)([\s_-]|$)/i.test(attrs.class ?? '');
  return tagName === 'tr' || 'data-track-id' in attrs || isNamedRow;
}

function pathWithin(row: SerializedElement, { cssPath }: SerializedElement): string {
  // With the row at "tbody > tr" and the target at "tbody > tr > td > a" this gives "td > a". The
  // separator belongs to the comparison, so "ul > li" is not taken for a parent of "ul > li.x >
  // a".
  if (cssPath !== row.cssPath && cssPath.startsWith(`${row.cssPath} > `))
    return cssPath.slice(row.cssPath.length + ' > '.length);
  // When the target is the row itself, or its path does not begin with the row's, only the last
  // part remains: "ul > li" gives "li".
  return cssPath.split(' > ').at(-1) ?? '';
}
