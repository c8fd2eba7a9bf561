import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { askMain } from '../../kit/ask-main';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { onMainEvent } from '../../kit/main-events';
import { useText } from '../../locales/use-text';

const tellOfWork = (isThere: boolean) =>
  void askMain('window:has-unsaved-work', isThere).catch((error) =>
    console.warn('The window would close without a question:', error),
  );

/** Asks before the window closes over a playlist that was changed. To be shown for as long as it is. */
export function CloseQuestion() {
  const text = useText();
  const [isAsked, setIsAsked] = useState(false);
  useEffect(() => {
    tellOfWork(true);
    const unsubscribe = onMainEvent('window:close-asked', ({ isQuitting }) => {
      // Whoever closes the strip beside a record pool's site means that site.
      if (!isQuitting && useDjPoolStore.getState().poolView.panelSlug) tellOfWork(true);
      else setIsAsked(true);
    });
    return () => {
      unsubscribe();
      tellOfWork(false);
    };
  }, []);
  return (
    <ConfirmDialog
      open={isAsked}
      title={text('playlist.close.title')}
      content={<Typography>{text('playlist.close.loss')}</Typography>}
      cancelLabel={text('playlist.leave.stay')}
      confirmLabel={text('playlist.close.close')}
      confirmColor="primary"
      onAnalyticsConfirmed={() => {}}
      onClose={() => {
        setIsAsked(false);
        tellOfWork(true);
      }}
      onConfirm={() => void askMain('window:quit')}
    />
  );
}
