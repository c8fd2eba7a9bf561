import type { NewRoutingRule, RoutingCondition, RoutingRule } from '../../../common/dj-pools';

/** A rule while it is edited. */
export interface DraftRule {
  /** Names the row, also of a rule that is not stored yet. */
  key: string;
  condition: RoutingCondition;
  destinationPath: string;
  isEnabled: boolean;
}

let newRules = 0;

export function toDraft(rules: readonly RoutingRule[]): DraftRule[] {
  return rules.map(({ id, condition, destinationPath, isEnabled }) => ({
    key: `db-${id}`,
    condition,
    destinationPath,
    isEnabled,
  }));
}

export function newDraftRule(): DraftRule {
  return { key: `new-${++newRules}`, condition: {}, destinationPath: '', isEnabled: true };
}

/** As the rules are stored. A field that matches anything is none. */
export function toStoredRules(draft: readonly DraftRule[]): Required<NewRoutingRule>[] {
  return draft.map(({ condition, destinationPath, isEnabled }) => {
    const { fileType, genre, sourcePoolSlug, lyricsVersion } = condition;
    const fields = { fileType, genre: genre?.trim(), sourcePoolSlug, lyricsVersion };
    return {
      condition: Object.fromEntries(Object.entries(fields).filter(([, value]) => value)),
      destinationPath,
      isEnabled,
    };
  });
}

export function isChanged(draft: readonly DraftRule[], stored: readonly RoutingRule[]): boolean {
  return JSON.stringify(toStoredRules(draft)) !== JSON.stringify(toStoredRules(toDraft(stored)));
}

export const lacksDestination = (draft: readonly DraftRule[]) =>
  draft.some(({ destinationPath }) => !destinationPath.trim());
