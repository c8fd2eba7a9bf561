import { createJSONStorage } from 'zustand/middleware';

/** Keeps a text in the browser. Where that is full, the application goes on, and forgets the text when it ends. */
export function keepInBrowser(key: string, text: string, storage: Pick<Storage, 'setItem'> = localStorage): void {
  try {
    storage.setItem(key, text);
  } catch (error) {
    console.warn(`"${key}" cannot be kept:`, error);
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
