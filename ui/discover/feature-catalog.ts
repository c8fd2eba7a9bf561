import type { MessageKey } from '../locales/locale';

export type DiscoverGroup = 'discover' | 'assistants' | 'library' | 'cleanup' | 'playlists' | 'support';

/** A tool of the application, as the Discover page shows it. */
export interface FeatureCatalogEntry {
  id: string;
  title: MessageKey;
  /** What it is for, in one sentence. */
  why: MessageKey;
  /** Where it is. */
  route: string;
  category: DiscoverGroup;
  icon: string;
  /** Marked until the user has looked at it. */
  isNew?: boolean;
  /** Twice as wide as the others. */
  flagship?: boolean;
  /** What its tile is painted with. */
  gradient?: string;
  slide: {
    headline: MessageKey;
    /** One a line. */
    bullets: MessageKey;
    /** On the button that leads to it. "Open" and its title, unless given. */
    ctaLabel?: MessageKey;
  };
}

/** The tools whose texts the tables have: "tool.my-music", "tool.my-music.why" … */
type FeatureId = MessageKey extends infer Key ? (Key extends `tool.${infer Id}.why` ? Id : never) : never;

type Traits = Partial<Pick<FeatureCatalogEntry, 'icon' | 'isNew' | 'flagship' | 'gradient'>> & {
  ctaLabel?: MessageKey;
};

function feature(
  category: DiscoverGroup,
  id: FeatureId,
  route: string,
  { ctaLabel, ...traits }: Traits = {},
): FeatureCatalogEntry {
  return {
    id,
    title: `tool.${id}`,
    why: `tool.${id}.why`,
    route,
    category,
    icon: id,
    ...traits,
    slide: { headline: `tool.${id}.headline`, bullets: `tool.${id}.points`, ctaLabel },
  };
}

export const FEATURE_CATALOG: readonly FeatureCatalogEntry[] = [
  feature('discover', 'dj-pools', '/dj-pools', {
    isNew: true,
    flagship: true,
    gradient: 'linear-gradient(135deg, #4a2545, #1f3a5f)',
    ctaLabel: 'tool.dj-pools.open',
  }),
  feature('assistants', 'ai-agent', '/ai-agents', {
    gradient: 'linear-gradient(135deg, #2a3358, #46395f)',
    ctaLabel: 'tool.ai-agent.open',
  }),
  feature('assistants', 'brivora-events', '/brivora-events', {
    gradient: 'linear-gradient(135deg, #1f5450, #46395f 55%, #6f4359)',
    ctaLabel: 'tool.brivora-events.open',
  }),
  feature('library', 'set-history', '/music/set-history', { ctaLabel: 'tool.set-history.open' }),
  feature('library', 'my-music', '/music/my-music'),
  feature('library', 'duplicates', '/music/duplicates'),
  feature('library', 'wishlist', '/music/wishlist'),
  feature('library', 'manage-folders', '/music/manage-folders', { icon: 'folders' }),
  feature('cleanup', 'text-tools', '/music/text-tools/find-replace'),
  feature('playlists', 'curated-playlists', '/playlists/curated-playlists'),
  feature('playlists', 'import-spotify', '/playlists/import-spotify', { icon: 'spotify' }),
  feature('playlists', 'import-apple', '/playlists/import-apple', { icon: 'apple-music' }),
  feature('playlists', 'import-tidal', '/playlists/import-tidal', { icon: 'tidal' }),
  feature('playlists', 'import-file', '/playlists/import-file'),
  feature('playlists', 'import-text', '/playlists/import-text'),
  feature('support', 'support', '/support'),
];

export const NEW_FEATURE_IDS = FEATURE_CATALOG.filter(({ isNew }) => isNew).map(({ id }) => id);
