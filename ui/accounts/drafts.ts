import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';
import { keepForOneUser } from './auth-store';

interface Drafts {
  userId: string | null;
  /** By the place where they were typed. */
  texts: Record<string, string>;
}

/** What the user has typed and not sent. It outlives the page, a lost connection and the application. */
export const useDrafts = create<Drafts>()(
  persist((): Drafts => ({ userId: null, texts: {} }), {
    name: 'drafts',
    merge: (stored, current) => withDefaults(current, stored),
    storage: browserStorage(),
    version: 1,
  }),
);

keepForOneUser(useDrafts, () => useDrafts.setState({ texts: {} }));

export function useDraft(place: string): [draft: string, setDraft: (draft: string) => void] {
  const draft = useDrafts(({ texts }) => texts[place] ?? '');
  return [draft, (words) => setDraft(place, words)];
}

/** Forgets a draft that has reached its reader, as when the application ended before it heard so. */
export function dropSentDraft(place: string, sent: string): void {
  const inOneForm = (words = '') => words.replaceAll('\r', '').trim();
  if (inOneForm(useDrafts.getState().texts[place]) === inOneForm(sent)) setDraft(place, '');
}

export function setDraft(place: string, draft: string): void {
  useDrafts.setState(({ texts: { [place]: _before, ...others } }) => ({
    texts: draft ? { ...others, [place]: draft } : others,
  }));
}
