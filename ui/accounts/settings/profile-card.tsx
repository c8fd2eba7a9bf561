/*
 * Shows the user's profile and switches between reading and editing it. isEditing drives the
 * button's look and label, whether the avatar can be changed, and whether the form or the details
 * are rendered. Leaving edit mode, by the button or by the form's onDone, unmounts the form, so
 * unsaved text is dropped and the next edit starts from the user again. An error from useAuth
 * stands above the card until it is cleared.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useState } from 'react';
import { MainCard } from '../../kit/cards/main-card';
import { useMessage } from '../../locales/use-message';
import { useText } from '../../locales/use-text';
import { isHosted } from '../accounts';
import { useAuth } from '../use-auth';
import { ConnectedAccounts } from './connected-accounts';
import { EditProfileForm } from './edit-profile-form';
import { ProfileAvatar } from './profile-avatar';
import { ProfileDetails } from './profile-details';

export function ProfileCard() {
  const { user, error, clearError } = useAuth();
  const [isEditing, setEditing] = useState(false);
  const text = useText();
  const message = useMessage();
  // Comes after the hooks, which must run in the same order on every render, and lets the code
  // below rely on a user.
  if (!user) return <Alert severity="warning">{text('No user data available. Please log in again.')}</Alert>;

  return (
    <Stack spacing={3}>
      {error && (
        <Alert severity="error" onClose={clearError}>
          {message(error)}
        </Alert>
      )}
      <MainCard
        title={text('Profile Information')}
        secondary={
          <Button variant={isEditing ? 'outlined' : 'contained'} onClick={() => setEditing(!isEditing)}>
            {isEditing ? text('cancel') : text('edit-profile')}
          </Button>
        }
      >
        <Stack direction={{ xs: 'column', sm: 'row' }} spacing={4}>
          <ProfileAvatar user={user} isEditing={isEditing} />
          {isEditing ? (
            <EditProfileForm user={user} onDone={() => setEditing(false)} />
          ) : (
            <ProfileDetails user={user} />
          )}
        </Stack>
      </MainCard>
      {isHosted && <ConnectedAccounts providers={user.providers} />}
    </Stack>
  );
}
