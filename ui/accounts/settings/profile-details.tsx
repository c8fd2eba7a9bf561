/*
 * Shows the profile for reading: name, display name, email with a mark for its verification, and
 * phone number. The display name and phone number lines are left out when empty, and the display
 * name also when it equals the name, so the same text is not shown twice.
 */
import Verified from '@mui/icons-material/Verified';
import WarningAmber from '@mui/icons-material/WarningAmber';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import type { UserProfile } from '../user-profile';

export function ProfileDetails({ user }: { user: UserProfile }) {
  const { name, displayName, email, emailVerified, phoneNumber } = user;
  // The values go into the messages as named placeholders, so a translation can put them where its
  // word order needs them.
  const text = useText();
  return (
    <Stack spacing={1}>
      <Typography variant="h4" component="h2">
        {name}
      </Typography>
      {displayName && displayName !== name && (
        <Typography>{text('Display Name: {name}', { name: displayName })}</Typography>
      )}
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Typography>{text('Email: {email}', { email })}</Typography>
        <Tooltip title={text(emailVerified ? 'Email verified' : 'Email not verified')}>
          {emailVerified ? (
            <Verified color="success" fontSize="small" />
          ) : (
            <WarningAmber color="warning" fontSize="small" />
          )}
        </Tooltip>
      </Stack>
      {phoneNumber && <Typography>{text('Phone: {number}', { number: phoneNumber })}</Typography>}
    </Stack>
  );
}
