import type { NewRoutingRule, RoutingRule } from '../../../common/dj-pools';
import { type Failure, failureOf } from '../../../common/failures';
import { askMain } from '../../kit/ask-main';
import { latestLoad } from '../latest-load';
import type { Slice } from './dj-pool-store';

export interface RoutingSlice {
  /** In their order: the first that fits a download decides. */
  routingRules: RoutingRule[];
  /** Rules are saved as a whole list, so nothing may be saved before the stored ones are known. */
  hasLoadedRoutingRules: boolean;
  isLoadingRoutingRules: boolean;
  routingRulesError: Failure | null;

  loadRoutingRules(): Promise<void>;
  /** Replaces all stored rules. */
  saveRoutingRules(rules: NewRoutingRule[]): Promise<RoutingRule[]>;
  /** Sends what this pool brings into a folder, unless an earlier rule sends it elsewhere. */
  setPoolDestination(slug: string, path: string): Promise<void>;
  clearPoolDestination(slug: string): Promise<void>;
}

export const createRoutingSlice: Slice<RoutingSlice> = (set, get) => {
  const knownRules = async () => {
    if (!get().hasLoadedRoutingRules) await get().loadRoutingRules();
    return get().routingRules;
  };

  return {
    routingRules: [],
    hasLoadedRoutingRules: false,
    isLoadingRoutingRules: false,
    routingRulesError: null,

    loadRoutingRules: latestLoad(async () => {
      set({ isLoadingRoutingRules: true, routingRulesError: null });
      try {
        set({ routingRules: await askMain('dj:pools:get-routing-rules'), hasLoadedRoutingRules: true });
      } catch (error) {
        set({ routingRulesError: failureOf(error) });
        throw error;
      } finally {
        set({ isLoadingRoutingRules: false });
      }
    }),

    saveRoutingRules: async (rules) => {
      if (!get().hasLoadedRoutingRules) {
        await get().loadRoutingRules();
        // The list to save was made without them.
        if (get().routingRules.length > 0) throw new Error('There are stored rules that this list does not have.');
      }
      set({ routingRulesError: null });
      try {
        const routingRules = await askMain('dj:pools:set-routing-rules', { rules });
        set({ routingRules });
        return routingRules;
      } catch (error) {
        set({ routingRulesError: failureOf(error) });
        throw error;
      }
    },

    setPoolDestination: async (slug, destinationPath) => {
      const rules: NewRoutingRule[] = [...(await knownRules())];
      const own = rules.findIndex((rule) => isPoolOnlyRule(rule, slug));
      const rule = { condition: { sourcePoolSlug: slug }, destinationPath, isEnabled: true };
      rules.splice(own === -1 ? rules.length : own, 1, rule);
      await get().saveRoutingRules(rules);
    },

    clearPoolDestination: async (slug) => {
      const rules = await knownRules();
      const others = rules.filter((rule) => !isPoolOnlyRule(rule, slug));
      if (others.length < rules.length) await get().saveRoutingRules(others);
    },
  };
};

/** The rule takes all that this pool brings, and nothing else. */
function isPoolOnlyRule({ condition = {} }: Pick<NewRoutingRule, 'condition'>, slug: string): boolean {
  const { sourcePoolSlug, genre, fileType, lyricsVersion } = condition;
  return sourcePoolSlug === slug && !genre && !fileType && !lyricsVersion;
}

export function findRoutingDestination(rules: readonly RoutingRule[], slug: string): string | undefined {
  return rules.find((rule) => rule.isEnabled && isPoolOnlyRule(rule, slug))?.destinationPath;
}
