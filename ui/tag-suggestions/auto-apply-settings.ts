import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../config/browser-storage';
import { SUGGESTED_FIELDS, type SuggestedField } from './suggested-field';

interface AutoApplySettings {
  /** In the order in which they were switched on. */
  autoApplyFields: SuggestedField[];
  enableAutoApply(field: SuggestedField): void;
  disableAutoApply(field: SuggestedField): void;
}

/** Before there was a choice of fields, one switch was for ratings alone. */
const RATING_SWITCH_KEY = 'harbenlow-popularity-settings';

/** The fields whose suggestions are written into the files without review. */
export const useAutoApplySettingsStore = create<AutoApplySettings>()(
  persist(
    (set) => ({
      autoApplyFields: [],
      enableAutoApply: (field) =>
        set((state) =>
          state.autoApplyFields.includes(field) ? state : { autoApplyFields: [...state.autoApplyFields, field] },
        ),
      disableAutoApply: (field) =>
        set(({ autoApplyFields }) => ({ autoApplyFields: autoApplyFields.filter((other) => other !== field) })),
    }),
    {
      name: 'harbenlow-auto-apply-settings',
      storage: browserStorage(),
      version: 1,
      partialize: ({ autoApplyFields }) => ({ autoApplyFields }),
      migrate: (stored) => (wasRatingSwitchedOn() ? { autoApplyFields: ['rating'] } : stored),
      merge: (stored, current) => ({ ...current, autoApplyFields: knownFields(stored) }),
    },
  ),
);

function knownFields(stored: unknown): SuggestedField[] {
  const { autoApplyFields } = (stored ?? {}) as Partial<AutoApplySettings>;
  if (!Array.isArray(autoApplyFields)) return [];
  return [...new Set(autoApplyFields)].filter((field) => SUGGESTED_FIELDS.includes(field));
}

function wasRatingSwitchedOn(): boolean {
  try {
    return JSON.parse(localStorage.getItem(RATING_SWITCH_KEY) ?? '{}').state?.autoApplyPopularity === true;
  } catch {
    // What cannot be read was never switched on.
    return false;
  }
}
