/*
 * Lists the outside sign-in providers in two groups, linked and available, and lets the user move
 * one between them. The groups are worked out from the providers prop on each render, so after
 * linking or unlinking a row moves when the parent passes a new list. Linking starts at once,
 * whereas unlinking first goes through a dialog.
 */
import LinkIcon from '@mui/icons-material/Link';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ReactNode, useState } from 'react';
import { MainCard } from '../../kit/cards/main-card';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { useText } from '../../locales/use-text';
import { FACEBOOK, GOOGLE } from '../account-service';
import { errorForLog } from '../auth-errors';
import { useAuth } from '../use-auth';

const LINKABLE_PROVIDERS = [
  { id: GOOGLE, name: 'Google', color: '#DB4437' },
  { id: FACEBOOK, name: 'Facebook', color: '#3B5998' },
];

/** The outside accounts with which the user can sign in as well. */
export function ConnectedAccounts({ providers }: { providers: string[] }) {
  const { linkAccount, unlinkAccount, refreshUser } = useAuth();
  // The id of the provider being linked, so that the loading sign shows on its button and not on
  // the others.
  const [linking, setLinking] = useState<string>();
  // The id waiting for confirmation. The dialog is open as long as this is set.
  const [unlinking, setUnlinking] = useState<string>();
  const text = useText();
  // Follows the order of providers and drops ids that LINKABLE_PROVIDERS lacks. With 'password'
  // and GOOGLE this yields the Google row alone.
  const linked = providers.flatMap((id) => LINKABLE_PROVIDERS.filter((each) => each.id === id));
  const available = LINKABLE_PROVIDERS.filter(({ id }) => !providers.includes(id));

  async function link(provider: string) {
    setLinking(provider);
    try {
      await linkAccount(provider);
      await refreshUser();
    } catch (error) {
      console.error('Account linking failed:', errorForLog(error));
    }
    // Runs after a failure too, since the catch ends in a log entry, and frees the button for
    // another try.
    setLinking(undefined);
  }

  async function unlink(provider: string) {
    try {
      await unlinkAccount(provider);
      await refreshUser();
      // Clears the id, and so closes the dialog, after both calls have succeeded. A failure skips
      // this line.
      setUnlinking(undefined);
    } catch (error) {
      console.error('Account unlinking failed:', errorForLog(error));
    }
  }

  // Unlink is offered while providers holds more than one entry, and 'password' counts although it
  // has no row. With 'password' and GOOGLE the Google row has the button, with GOOGLE alone it has
  // none, so the last way to sign in cannot be removed here. In onConfirm the promise may go
  // unawaited, because unlink catches its own errors.
  return (
    <MainCard title={text('Connected Accounts')}>
      <Stack spacing={2}>
        <Typography color="textSecondary">
          {text('Link your accounts to enable multiple sign-in options and sync your profile information.')}
        </Typography>
        {providers.length > 0 && (
          <>
            <Typography variant="subtitle1">{text('Linked Accounts')}</Typography>
            {linked.map((provider) => (
              <ProviderRow key={provider.id} {...provider}>
                <Chip size="small" color="success" label={text('Connected')} />
                {providers.length > 1 && (
                  <Button color="error" onClick={() => setUnlinking(provider.id)}>
                    {text('Unlink')}
                  </Button>
                )}
              </ProviderRow>
            ))}
            <Divider />
          </>
        )}
        {available.length > 0 && <Typography variant="subtitle1">{text('Available to Link')}</Typography>}
        {available.map((provider) => {
          const isLinking = linking === provider.id;
          return (
            <ProviderRow key={provider.id} {...provider}>
              <Button
                variant="outlined"
                loading={isLinking}
                loadingPosition="start"
                startIcon={<LinkIcon />}
                onClick={() => link(provider.id)}
              >
                {text(isLinking ? 'Linking...' : 'Link Account')}
              </Button>
            </ProviderRow>
          );
        })}
      </Stack>
      <ConfirmDialog
        open={unlinking !== undefined}
        title={text('Confirm Account Unlinking')}
        content={text(
          "Are you sure you want to unlink this account? You won't be able to sign in using this provider anymore.",
        )}
        confirmLabel={text('Unlink Account')}
        // Nothing is deleted, so nothing tells of a deletion.
        onAnalyticsOpened={() => undefined}
        onClose={() => setUnlinking(undefined)}
        onConfirm={() => unlinking && void unlink(unlinking)}
      />
    </MainCard>
  );
}

function ProviderRow({ name, color, children }: { name: string; color: string; children: ReactNode }) {
  return (
    <Stack direction="row" spacing={2} sx={{ alignItems: 'center' }}>
      <Box sx={{ width: 24, height: 24, borderRadius: '50%', bgcolor: color }} />
      <Typography sx={{ flexGrow: 1 }}>{name}</Typography>
      {children}
    </Stack>
  );
}
