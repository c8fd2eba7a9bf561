/*
 * Shows the pool accounts, with a welcome above them when the address carries onboarding=1.
 * Opening the page marks the onboarding as seen, with or without that parameter. The welcome
 * follows the number of connected pools: from the first one on, its button says continue instead
 * of skip.
 */
import HeadphonesRounded from '@mui/icons-material/HeadphonesRounded';
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { useUserPreferencesStore } from '../../config/user-preferences';
import { MainCard } from '../../kit/cards/main-card';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { useConnectedPools } from '../pool-state';
import { PoolAccounts } from './pool-accounts';

/** Where the user connects the record pools that they pay for. New users begin here. */
export default function DjPoolsPage() {
  const [parameters] = useSearchParams();
  const markDjPoolOnboardingSeen = useUserPreferencesStore((state) => state.markDjPoolOnboardingSeen);
  useEffect(() => markDjPoolOnboardingSeen(), [markDjPoolOnboardingSeen]);

  return (
    <>
      <PageHeader />
      <MainCard>
        {parameters.get('onboarding') === '1' && <Welcome />}
        <PoolAccounts />
      </MainCard>
    </>
  );
}

/**
 * A component of its own, so that the connected pools are counted only while the welcome is shown.
 */
function Welcome() {
  const text = useText();
  const navigate = useNavigate();
  const count = useConnectedPools().length;
  // The button leads to the start page in both cases. With replace it takes the place of this page
  // in the history, so going back does not bring the user to the welcome again.
  return (
    <Alert
      severity="info"
      variant="border"
      icon={<HeadphonesRounded fontSize="inherit" />}
      action={
        <Button
          size="small"
          color="inherit"
          onClick={() => void navigate('/', { replace: true })}
          sx={{ whiteSpace: 'nowrap' }}
        >
          {text(count > 0 ? 'continue' : 'pools.skip')}
        </Button>
      }
      sx={{ marginBottom: 3 }}
    >
      <AlertTitle>{count > 0 ? text('pools.connected', { count }) : text('pools.connect')}</AlertTitle>
      {text(count > 0 ? 'pools.connect-more' : 'pools.connect-reason')}
    </Alert>
  );
}
