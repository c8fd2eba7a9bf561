import { and, asc, eq, sql } from 'drizzle-orm';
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

  /** A damaged rule keeps none of the others from deciding. */
  findMatching(facts: RoutingFacts): RoutingRule[] {
    const { isEnabled, condition, order } = djPoolRoutingRules;
    return this.#db.orm
      .select()
      .from(djPoolRoutingRules)
      .where(and(eq(isEnabled, true), sql`json_valid(${condition})`))
      .orderBy(asc(order))
      .all()
      .filter((rule) => conditionMatches(rule.condition, facts));
  }
}
