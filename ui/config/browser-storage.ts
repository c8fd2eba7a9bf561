import { createJSONStorage } from 'zustand/middleware';

/** Keeps a text in the browser. Where that is full, the application goes on, and forgets the text when it ends. */
export function keepInBrowser(key: string, text: string, storage?: Pick<Storage, 'setItem'>): void {
  try {
    (storage ?? localStorage).setItem(key, text);
  } catch (error) {
    console.warn(`"${key}" cannot be kept:`, error);
  }
}

/** What was kept so. A storage that cannot be read has nothing. */
export function keptText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** A list that was kept as JSON. A damaged one is empty. */
export function keptList<Item>(key: string): Item[] {
  try {
    const list: unknown = JSON.parse(keptText(key) ?? '[]');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

/** For stores that outlast the application. */
export const browserStorage = <State>() =>
  createJSONStorage<State>(() => {
    const storage = window.localStorage;
    return {
      getItem: (key) => storage.getItem(key),
      setItem: (key, text) => keepInBrowser(key, text, storage),
      removeItem: (key) => storage.removeItem(key),
    };
  });
