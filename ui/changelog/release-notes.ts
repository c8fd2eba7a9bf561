/*
 * Holds the release notes as data, with the types that the changelog page reads. The helper of
 * makes added, improved and fixed, and their results form the changes of a release in the order in
 * which the page shows them. Summaries and descriptions are message keys, so the words themselves
 * come from the locales.
 */
import type { MessageKey } from '../locales/locale';

type ChangeType = 'feature' | 'improvement' | 'fix';

export interface ReleaseNote {
  /**
   * Written bare, as in "1.6.0": the page puts the "v" before it and uses it as a React key, so
   * two releases must not share one.
   */
  version: string;
  /** As in "2026-07-17". */
  date: string;
  summary: MessageKey;
  changes: ReleaseChange[];
}

export interface ReleaseChange {
  type: ChangeType;
  /** Can hold links: "[label](https://…)". */
  description: MessageKey;
}

/**
 * Takes the type first and the keys later: added('change.crates') gives [{ type: 'feature',
 * description: 'change.crates' }].
 */
const of =
  (type: ChangeType) =>
  (...descriptions: MessageKey[]): ReleaseChange[] =>
    descriptions.map((description) => ({ type, description }));
const added = of('feature');
const improved = of('improvement');
const fixed = of('fix');

/** What each version brought, the newest first. */
export const RELEASE_NOTES: readonly ReleaseNote[] = [
  {
    version: '1.6.0',
    date: '2026-07-17',
    summary: 'release.1.6.0',
    changes: [
      ...added(
        'change.dj-pools',
        'change.wishlist',
        'change.playlists',
        'change.ai-agent',
        'change.events',
        'change.support',
      ),
      ...improved(
        'change.doubtful-matches',
        'change.row-order',
        'change.screen-readers',
        'change.plain-reasons',
        'change.propagation',
      ),
      ...fixed('change.open-files', 'change.semicolons', 'change.kept-cue-points', 'change.exact-jumps'),
    ],
  },
  {
    version: '1.5.0',
    date: '2026-06-03',
    summary: 'release.1.5.0',
    changes: added(
      'change.set-history',
      'change.venues',
      'change.event-types',
      'change.forgotten-songs',
      'change.rotation',
      'change.tag-suggestions',
    ),
  },
  {
    version: '1.4.0',
    date: '2026-05-24',
    summary: 'release.1.4.0',
    changes: [
      ...added('change.crates', 'change.cue-points', 'change.tags-in-programs'),
      ...improved('change.waveform', 'change.backups', 'change.crate-places', 'change.columns', 'change.french'),
    ],
  },
  {
    version: '1.3.0',
    date: '2026-05-11',
    summary: 'release.1.3.0',
    changes: [
      ...added('change.sound-duplicates', 'change.genre-fixer', 'change.deleted-tracks', 'change.dashboard'),
      ...improved('change.search'),
      ...fixed('change.gaps'),
    ],
  },
  {
    version: '1.2.0',
    date: '2026-03-30',
    summary: 'release.1.2.0',
    changes: [
      ...added('change.duplicates', 'change.text-tools'),
      ...improved('change.scans', 'change.filters'),
      ...fixed('change.drives', 'change.capitals'),
    ],
  },
];

/**
 * Takes the first element, so a new release has to go to the top of the list; an empty list would
 * make this undefined.
 */
export const [latestRelease] = RELEASE_NOTES;
