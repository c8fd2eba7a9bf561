import type { PoolSummary } from '../../../common/dj-pool-recipes';
import type { CustomPool } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import { builtInPools, getPoolBySlug } from './built-in-pools';
import type { CustomDjPoolRepository } from './custom-pool-repository';
import { safeSlug } from './host-names';
import { buildCustomPoolSummary } from './pool-recipes';

const LONGEST_SLUG = 128;
const LONGEST_NAME = 200;

/** Every record pool that can be used: the known ones and those that the user has added. */
export class PoolCatalogService {
  readonly #customPools: CustomDjPoolRepository;

  constructor(customPools: CustomDjPoolRepository) {
    this.#customPools = customPools;
  }

  /** By name. */
  getAllPools(): PoolSummary[] {
    const custom = this.#customPools.findAll().filter(({ slug }) => !getPoolBySlug(slug));
    const { compare } = new Intl.Collator();
    return [...builtInPools, ...custom.map(buildCustomPoolSummary)].sort((one, other) =>
      compare(one.displayName, other.displayName),
    );
  }

  getPoolBySlug(slug: string): PoolSummary | undefined {
    const known = getPoolBySlug(slug);
    if (known) return known;
    const custom = this.#customPools.findBySlug(slug);
    return custom && buildCustomPoolSummary(custom);
  }

  /** For whoever cannot go on without the pool. */
  requirePool(slug: string): PoolSummary {
    const pool = typeof slug === 'string' && slug ? this.getPoolBySlug(slug) : undefined;
    if (!pool) throw new Refusal('pool-unknown', { slug: slug || '(none)' });
    return pool;
  }

  /** Adds a pool of the user's own. Only the address of its site is kept, not that of one of its pages. */
  addCustomPool(pool: Omit<CustomPool, 'createdAt'>): PoolSummary {
    const texts = [pool?.slug, pool?.displayName, pool?.homepageUrl];
    if (texts.some((text) => typeof text !== 'string')) throw new Error('Invalid add-custom-pool payload');
    const [slug = '', displayName = '', address = ''] = texts.map((text) => text.trim());
    if (!/^[a-z0-9-]+$/.test(slug) || slug.length > LONGEST_SLUG) throw new Refusal('pool-slug-form');
    // Its site's cookies would lie with those of another pool.
    if (safeSlug(slug) !== slug) throw new Refusal('pool-slug-hyphens');
    if (!displayName || displayName.length > LONGEST_NAME) throw new Refusal('pool-name-length');
    if (!URL.canParse(address)) throw new Refusal('pool-address-unreadable');
    const { protocol, origin } = new URL(address);
    if (!/^https?:$/.test(protocol)) throw new Refusal('pool-address-scheme');
    this.#refuseKnown(slug, origin);
    return buildCustomPoolSummary(this.#customPools.create({ slug, displayName, homepageUrl: `${origin}/` }));
  }

  #refuseKnown(slug: string, origin: string): void {
    if (getPoolBySlug(slug)) throw new Refusal('pool-slug-built-in', { slug });
    const sameSite = builtInPools.find(({ recipe }) => new URL(recipe.homepageUrl).origin === origin);
    if (sameSite) throw new Refusal('pool-built-in', { pool: sameSite.displayName });
    if (this.#customPools.findBySlug(slug)) throw new Refusal('pool-slug-taken', { slug });
  }
}
