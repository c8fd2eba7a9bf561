/*
 * Stands in for the main process in tests and builds sample pools, accounts and versions.
 * `answerFrom` puts a fake `RendererBridge` on the global object, so code that asks through the
 * bridge gets its answers from a table. The stub stays until the test calls
 * `vi.unstubAllGlobals()`.
 */
import { vi } from 'vitest';
import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import type { PoolRecipe, PoolSearchVariant, PoolSummary } from '../../common/dj-pool-recipes';
import type { PoolSubscription } from '../../common/dj-pools';

type Answers = {
  [Name in RequestName]?: (...args: RequestArguments<Name>) => RequestAnswer<Name> | Promise<RequestAnswer<Name>>;
};

/** A main process that answers from a table. Hands back what it was asked. */
export function answerFrom(answers: Answers) {
  const asked: [name: string, ...args: unknown[]][] = [];
  // Being async, it turns a handler's throw into a rejected promise. The request is noted before
  // that, so `asked` also holds those that failed or had no handler.
  const invoke = async (name: RequestName, ...args: unknown[]) => {
    asked.push([name, ...args]);
    const answer = answers[name] as ((...args: unknown[]) => unknown) | undefined;
    if (!answer) throw new Error(`Nobody answers ${name}`);
    return answer(...args);
  };
  // `on` and `off` do nothing, so no event from the main process reaches a listener through this
  // bridge.
  vi.stubGlobal('RendererBridge', { ipc: { invoke, on: () => {}, off: () => {} } });
  return {
    asked,
    // Gives only the first argument of each call, and undefined for a request that was sent
    // without one.
    askedFor: (name: RequestName) => asked.filter(([one]) => one === name).map(([, request]) => request),
  };
}

export const RECIPE: PoolRecipe = {
  homepageUrl: 'https://www.zipdj.example/',
  allowedNavigationHosts: ['zipdj.example'],
  searchInputSelector: '#search',
  searchSubmitStrategy: 'enter-key',
  resultRowSelector: '.row',
  variantLabelSelector: '.version',
  artistSelector: '.artist',
  titleSelector: '.title',
  downloadTriggerSelector: '.get',
};

export const pool = (slug: string): PoolSummary => ({
  slug,
  displayName: slug.toUpperCase(),
  folderName: slug,
  recipe: RECIPE,
});

/**
 * Signed in by default; `{ lastLoginAt: null }` makes an account without a login. `change` is
 * spread last and so wins.
 */
export const account = (slug: string, change: Partial<PoolSubscription> = {}): PoolSubscription => ({
  slug,
  isEnabled: true,
  lastLoginAt: '2026-01-01T00:00:00.000Z',
  addedAt: '2026-01-01T00:00:00.000Z',
  hasRecordedRecipe: false,
  lastVerifiedAt: null,
  ...change,
});

/**
 * The id comes from the row alone: versions made with the same `rowIndex` share it, whatever their
 * titles.
 */
export const variant = (artist: string, title: string, variantLabel = 'Clean', rowIndex = 0): PoolSearchVariant => ({
  id: `zipdj:${rowIndex}:0`,
  rowIndex,
  cellIndex: 0,
  artist,
  title,
  variantLabel,
  downloadTriggerSelector: '.get',
});
