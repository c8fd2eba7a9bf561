import { useEffect, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';
import { type DraftRule, isChanged, lacksDestination, toDraft, toStoredRules } from './routing-draft';

/** The user's changes to the rules, until they are saved or dropped. */
export function useRoutingDraft() {
  const text = useText();
  const stored = useDjPoolStore((store) => store.routingRules);
  const { loadRoutingRules, saveRoutingRules } = useDjPoolStore.getState();
  const [draft, setDraft] = useState<DraftRule[]>(() => toDraft(stored));
  const [isSaving, setIsSaving] = useState(false);
  // The stored rules change after a save, and when another page has changed the folder of a pool.
  useEffect(() => setDraft(toDraft(stored)), [stored]);

  const save = async () => {
    setIsSaving(true);
    try {
      await saveRoutingRules(toStoredRules(draft));
      showNotice(text('rules.saved'), 'success');
    } catch (error) {
      showNotice(explainFailure(error as Error, text) || text('rules.not-saved'), 'error');
    } finally {
      setIsSaving(false);
    }
  };
  const reset = async () => {
    try {
      await loadRoutingRules();
      showNotice(text('rules.reverted'), 'info');
    } catch (error) {
      showNotice(explainFailure(error as Error, text) || text('rules.not-reverted'), 'error');
    }
  };
  const isIncomplete = lacksDestination(draft);
  return { draft, setDraft, save, reset, isSaving, isIncomplete, hasChanges: isChanged(draft, stored) };
}
