import { useEffect, useState } from 'react';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';

/** True while a scan for duplicates runs, wherever it was started. */
export function useIsScanningDuplicates(): boolean {
  const [isScanning, setScanning] = useState(false);
  useEffect(() => {
    askMain('duplicates:scan-status').then(
      (status) => setScanning(status.isScanning),
      // The next report of a scan will tell.
      () => {},
    );
    return onMainEvent('duplicates:scan-progress', ({ stage }) =>
      setScanning(stage !== 'complete' && stage !== 'stopped'),
    );
  }, []);
  return isScanning;
}
