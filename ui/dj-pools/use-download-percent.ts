import { useEffect, useState } from 'react';
import { onMainEvent } from '../kit/main-events';

/** How much of a version has arrived. Nothing as long as the site does not tell how much there is. */
export function useDownloadPercent(slug: string | undefined, variantId: string | undefined): number | undefined {
  const [percent, setPercent] = useState<number>();
  useEffect(() => {
    setPercent(undefined);
    if (!slug || !variantId) return undefined;
    return onMainEvent('dj:pools:download-progress', (progress) => {
      if (progress.slug !== slug || progress.variantId !== variantId) return;
      setPercent(progress.total ? Math.min(100, Math.round((progress.received / progress.total) * 100)) : undefined);
    });
  }, [slug, variantId]);
  return slug && variantId ? percent : undefined;
}
