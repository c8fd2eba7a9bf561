/*
 * Fetches the next page on a click, vanishes when there is none, and is disabled during a fetch so
 * that a second click can't start another.
 */
import Button from '@mui/material/Button';
import type { PagedSource } from '../kit/fields/pager';
import { useText } from '../locales/use-text';

/** Below a list of which there is more. */
export function LoadMoreButton({ source }: { source: PagedSource }) {
  const text = useText();
  if (!source.hasNextPage) return null;
  return (
    <Button
      disabled={source.isFetchingNextPage}
      onClick={() => void source.fetchNextPage()}
      sx={{ alignSelf: 'center', marginBlock: 1 }}
    >
      {text(source.isFetchingNextPage ? 'loading' : 'load-more')}
    </Button>
  );
}
