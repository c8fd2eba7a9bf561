import { asc, eq } from 'drizzle-orm';
import type { NewRoutingRule, RoutingCondition, RoutingRule } from '../../../common/dj-pools';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { djPoolRoutingRules } from '../../database/tables/dj-pools';

/** What is known of a download before it begins. */
export type RoutingFacts = RoutingCondition & Required<Pick<RoutingCondition, 'fileType' | 'sourcePoolSlug'>>;

/** Whether a download is one that the rule is for. Of a genre, a part of its name is enough. */
function conditionMatches(condition: RoutingCondition, facts: RoutingFacts): boolean {
  const { fileType, sourcePoolSlug, lyricsVersion, genre } = condition;
  return (
    (!fileType || fileType === facts.fileType) &&
    (!sourcePoolSlug || sourcePoolSlug === facts.sourcePoolSlug) &&
    (!lyricsVersion || lyricsVersion === facts.lyricsVersion) &&
    (!genre || (facts.genre ?? '').toLowerCase().includes(genre.toLowerCase()))
  );
}

/** The user's rules for the folders of downloads. The first one that fits a download decides. */
export class DjPoolRoutingRuleRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  list(): RoutingRule[] {
    return this.#db.orm.select().from(djPoolRoutingRules).orderBy(asc(djPoolRoutingRules.order)).all();
  }

  /** In the order of the list, which replaces all rules or none. */
  replaceAll(rules: NewRoutingRule[]): RoutingRule[] {
    return this.#db.transaction(() => {
      this.#db.orm.delete(djPoolRoutingRules).run();
      for (const [order, { condition = {}, destinationPath, isEnabled = true }] of rules.entries())
        this.#db.orm.insert(djPoolRoutingRules).values({ order, condition, destinationPath, isEnabled }).run();
      return this.list();
    });
  }

  findMatching(facts: RoutingFacts): RoutingRule[] {
    return this.#db.orm
      .select()
      .from(djPoolRoutingRules)
      .where(eq(djPoolRoutingRules.isEnabled, true))
      .orderBy(asc(djPoolRoutingRules.order))
      .all()
      .filter(({ condition }) => conditionMatches(condition, facts));
  }
}
