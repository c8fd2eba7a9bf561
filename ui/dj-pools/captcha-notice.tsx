import Alert, { type AlertProps } from '@mui/material/Alert';
import Button from '@mui/material/Button';
import { FormattedMessage } from 'react-intl';
import { showNotice } from '../kit/notice';
import { useText } from '../locales/use-text';
import { explainPoolFailure } from './explain-pool-failure';
import { usePoolName } from './pool-state';
import { useDjPoolStore } from './store/dj-pool-store';

/** Tells of the latest pool that wants to know whether a person is there. Once it is dealt with, of the one before. */
export function CaptchaNotice({ sx }: Pick<AlertProps, 'sx'>) {
  const text = useText();
  const notice = useDjPoolStore(({ poolView }) => poolView.captchas.at(-1));
  const showPoolWindow = useDjPoolStore((store) => store.showPoolWindow);
  const dismissCaptcha = useDjPoolStore((store) => store.dismissCaptcha);
  const pool = usePoolName(notice?.slug ?? '');
  if (!notice) return null;
  const { slug } = notice;

  const show = async () => {
    try {
      // The notice goes when the user closes the site: until then the panel beside it says what to do.
      await showPoolWindow(slug);
    } catch (error) {
      showNotice(explainPoolFailure(error as Error, text) || text('pools.not-shown'), 'error');
    }
  };
  return (
    <Alert
      severity="warning"
      sx={sx}
      action={
        <>
          <Button
            size="small"
            color="inherit"
            aria-label={text('pools.dismiss-captcha')}
            onClick={() => dismissCaptcha(slug)}
          >
            {text('pools.dismiss')}
          </Button>
          <Button
            size="small"
            color="inherit"
            aria-label={text('pools.show-for-captcha')}
            onClick={() => void show()}
            sx={{ whiteSpace: 'nowrap' }}
          >
            {text('pools.show-window')}
          </Button>
        </>
      }
    >
      <FormattedMessage
        id="pools.captcha"
        values={{ pool, reason: notice.reason || 'challenge', b: (words) => <strong>{words}</strong> }}
      />
    </Alert>
  );
}
