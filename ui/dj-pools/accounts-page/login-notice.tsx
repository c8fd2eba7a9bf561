import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import { useState } from 'react';
import { FormattedMessage } from 'react-intl';
import { useText } from '../../locales/use-text';
import { usePoolName } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';

interface LoginNoticeProps {
  slug: string;
  onClose: (slug: string, didSignIn: boolean) => Promise<void>;
}

/** Stands on the page while the user signs in on a pool's site. */
export function LoginNotice({ slug, onClose }: LoginNoticeProps) {
  const text = useText();
  const pool = usePoolName(slug);
  const isShown = useDjPoolStore(({ poolView }) => poolView.panelSlug === slug);
  const [wasShown, setWasShown] = useState(false);
  if (isShown && !wasShown) setWasShown(true);
  // The user has closed the site, and it is being looked at whether they have signed in.
  if (wasShown && !isShown) return null;
  return (
    <Alert
      severity="info"
      action={
        <>
          <Button
            size="small"
            color="inherit"
            aria-label={text('pools.cancel-login')}
            onClick={() => void onClose(slug, false)}
          >
            {text('cancel')}
          </Button>
          <Button
            size="small"
            color="inherit"
            aria-label={text('pools.complete-login')}
            onClick={() => void onClose(slug, true)}
          >
            {text('pools.i-signed-in')}
          </Button>
        </>
      }
    >
      <FormattedMessage id="pools.signing-in" values={{ pool, b: (words) => <strong>{words}</strong> }} />
    </Alert>
  );
}
