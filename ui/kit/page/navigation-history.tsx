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
  /** Opens the page that this one has led to, in its place: the way back does not lead through it again. */
  goOnTo(path: string): void;
}

const NavigationHistoryContext = createContext<NavigationHistory | undefined>(undefined);

/** Remembers the pages that the user came through, for as long as the frame stands. */
export function NavigationHistoryProvider({ children }: { children: ReactNode }) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const [visited, setVisited] = useState<string[]>([]);
  /** The page that comes is in the list already. */
  const isRecorded = useRef(false);

  useEffect(() => {
    if (isRecorded.current) isRecorded.current = false;
    else setVisited((before) => recordVisit(before, pathname));
  }, [pathname]);

  const history = useMemo(
    () => ({
      canGoBack: () => visited.length > 1,
      goBack: () => {
        const previous = visited.at(-2);
        if (previous === undefined) return;
        isRecorded.current = true;
        setVisited(visited.slice(0, -1));
        void navigate(previous);
      },
      goOnTo: (path: string) => {
        isRecorded.current = true;
        setVisited(recordVisit(visited.slice(0, -1), path));
        void navigate(path, { replace: true });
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
