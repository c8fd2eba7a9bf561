import { useCallback, useEffect, useState } from 'react';
import type { DuplicateScanProgress } from '../../common/duplicates';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { reloadFromStart } from './clusters';

const THRESHOLD = 70;

/**
 * The scan that the user has started here, or that ran when the screen was opened. One that begins by itself later does
 * not take the list away: only its end is told, with the new list.
 */
export function useDuplicateScan() {
  const text = useText();
  const [isScanning, setScanning] = useState(false);
  const [progress, setProgress] = useState<DuplicateScanProgress>();

  const findRunningScan = useCallback(async () => {
    const { isScanning } = await askMain('duplicates:scan-status');
    setScanning(isScanning);
  }, []);
  useEffect(() => {
    findRunningScan().catch((error) => console.error('Error getting scan status:', error));
  }, [findRunningScan]);

  useEffect(
    () =>
      onMainEvent('duplicates:scan-progress', (event) => {
        setProgress(event);
        if (event.stage !== 'complete' && event.stage !== 'stopped') return;
        setScanning(false);
        reloadFromStart();
        if (event.stage === 'stopped') return;
        analytics.logDuplicatesScanComplete(event.duplicatesFound, event.totalTracks);
        showNotice(text('duplicates.scan-complete', { count: event.clustersFound ?? 0 }), 'success');
      }),
    [text],
  );

  const start = async () => {
    analytics.logDuplicatesScanStart();
    setProgress(undefined);
    setScanning(true);
    try {
      const answer = await askMain('duplicates:scan-start', { threshold: THRESHOLD });
      if (!answer.success) showNotice(explainFailure(answer, text), 'error');
      // It was refused because another one runs: that is the one to follow.
      await findRunningScan();
    } catch (error) {
      console.error('Error starting scan:', error);
      showNotice(text('duplicates.scan-not-started'), 'error');
      setScanning(false);
    }
  };
  return { isScanning, progress, start };
}
