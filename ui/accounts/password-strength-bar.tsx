/*
 * Turns the password being typed into a coloured bar and a word beside it. Each change is scored
 * from 0 to 5, and the score picks both colour and word.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useWatch } from 'react-hook-form';
import { useText } from '../locales/use-text';
import { passwordStrengthLevel, passwordStrengthScore } from './password-strength';

/** How strong the form's new password is, while it is typed. */
export function PasswordStrengthBar() {
  // No form is passed in, so this must stand inside a form provider whose field is called
  // "password".
  const password: string = useWatch({ name: 'password' });
  const { label, color } = passwordStrengthLevel(passwordStrengthScore(password));
  const text = useText();
  return (
    <Stack direction="row" spacing={2} sx={{ alignItems: 'center', mt: 2 }}>
      <Box sx={{ bgcolor: color, width: 85, height: 8, borderRadius: '7px' }} />
      <Typography variant="subtitle1" component="span" role="status" sx={{ fontSize: '0.75rem' }}>
        {text(label)}
      </Typography>
    </Stack>
  );
}
