import { useCallback, useEffect, useRef, useState } from 'react';
import { keepInBrowser } from './browser-storage';

/** What stands under a key: nothing yet, or a value, which is null once another page has removed it. */
type Entry<Value> = { value: Value | null } | undefined;

/** State that lives under one key of the local storage and follows what other windows write there. */
export function useLocalStorage<Value>(key: string, initialValue: Value) {
  const [entry, setEntry] = useState<Entry<Value>>(() => parse(localStorage.getItem(key)));
  const value = entry ? entry.value : initialValue;
  const latest = useRef(value);
  latest.current = value;

  const setValue = useCallback(
    (next: Value | ((current: Value | null) => Value)) => {
      const result = next instanceof Function ? next(latest.current) : next;
      latest.current = result;
      setEntry({ value: result });
      keepInBrowser(key, JSON.stringify(result));
    },
    [key],
  );

  useEffect(() => {
    const follow = (event: StorageEvent) => {
      if (event.storageArea !== localStorage || event.key !== key) return;
      setEntry(event.newValue === null ? { value: null } : parse(event.newValue));
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, [key]);

  return [value, setValue] as const;
}

/** A text that is no JSON counts as no entry, so that a damaged one never keeps the window shut. */
function parse<Value>(text: string | null): Entry<Value> {
  if (text === null) return undefined;
  try {
    return { value: JSON.parse(text) as Value };
  } catch {
    return undefined;
  }
}
