/*
 * Keeps page, sorting, source and search of the deleted files list in the URL's query. Reading
 * turns the parameters into a complete `ListAddress` with defaults, and `change` merges new values
 * back in. The search field has its own state, which an effect copies to the address after a pause
 * in typing.
 */
import { useCallback, useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { DeletionSource } from '../../../common/library';
import { useFilterReport } from '../../kit/fields/use-filter-report';
import { useSettled } from '../../kit/use-settled';

const SEARCH_PAUSE_MS = 300;

interface ListAddress {
  page: number;
  pageSize: number;
  search: string;
  sortBy: string;
  sortOrder: 'asc' | 'desc';
  /** Missing for every source. */
  source?: DeletionSource;
}

function readListAddress(parameters: URLSearchParams): ListAddress {
  // Missing, zero or unreadable numbers give the fallback, negative ones give 1: "abc" becomes 25
  // for `pageSize`, "2.7" becomes 2, "-3" becomes 1.
  const count = (name: string, fallback: number) => Math.max(1, Math.trunc(Number(parameters.get(name))) || fallback);
  const source = parameters.get('source');
  return {
    page: count('page', 1),
    pageSize: count('pageSize', 25),
    search: parameters.get('search') ?? '',
    sortBy: parameters.get('sortBy') ?? 'deletedAt',
    sortOrder: parameters.get('sortOrder') === 'asc' ? 'asc' : 'desc',
    source: source === 'my_music' || source === 'duplicates' ? source : undefined,
  };
}

/**
 * What the list shows stands in the address, so that a reload and the way back find it again. The search is ahead of
 * the address while it is typed.
 */
export function useListAddress() {
  const [parameters, setParameters] = useSearchParams();
  const address = readListAddress(parameters);
  const [search, setSearch] = useState(() => address.search.replace(/[<>]/g, ''));

  const change = useCallback(
    (changes: Record<string, string | number | undefined>) =>
      setParameters(
        (current) => {
          const next = new URLSearchParams(current);
          for (const [name, value] of Object.entries(changes)) {
            // An empty or undefined value removes the parameter, so the next read finds the
            // default.
            if (value) next.set(name, String(value));
            else next.delete(name);
          }
          return next;
        },
        { replace: true },
      ),
    [setParameters],
  );

  const isTyping = useSettled(search, SEARCH_PAUSE_MS) !== search;
  useEffect(() => {
    // A new search drops the page, since the old number belongs to another result.
    if (!isTyping && search !== address.search) change({ search, page: undefined });
  }, [isTyping, search, address.search, change]);

  useFilterReport('deleted_files', 'source', address.source);

  const clear = useCallback(() => {
    // Without this the effect would write the old search back into the emptied address.
    setSearch('');
    setParameters({}, { replace: true });
  }, [setParameters]);

  return { address, search, setSearch, change, clear };
}
