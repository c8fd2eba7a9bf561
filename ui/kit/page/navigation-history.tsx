import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** Addresses that only lead on to another page. */
const REDIRECTS = ['/', '/music', '/music/', '/playlists', '/playlists/'];

/** The visited pages, oldest first, with one more. */
export function recordVisit(visited: string[], path: string): string[] {
  return REDIRECTS.includes(path) || path === visited.at(-1) ? visited : [...visited, path];
}

interface NavigationHistory {
  canGoBack(): boolean;
  goBack(): void;
}

const NavigationHistoryContext = createContext<NavigationHistory | undefined>(undefined);

/** Remembers the pages that the user came through, for as long as the frame stands. */
export function NavigationHistoryProvider({ children }: { children: ReactNode }) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const [visited, setVisited] = useState<string[]>([]);
  const isGoingBack = useRef(false);

  useEffect(() => {
    if (isGoingBack.current) isGoingBack.current = false;
    else setVisited((before) => recordVisit(before, pathname));
  }, [pathname]);

  const history = useMemo(
    () => ({
      canGoBack: () => visited.length > 1,
      goBack: () => {
        const previous = visited.at(-2);
        if (previous === undefined) return;
        isGoingBack.current = true;
        setVisited(visited.slice(0, -1));
        void navigate(previous);
      },
    }),
    [visited, navigate],
  );
  return <NavigationHistoryContext value={history}>{children}</NavigationHistoryContext>;
}

export function useNavigationHistory(): NavigationHistory {
  const history = useContext(NavigationHistoryContext);
  if (!history) throw new Error('useNavigationHistory must be used within NavigationHistoryProvider');
  return history;
}
