/*
 * Shows a fixed notice that instructions for the password have been mailed, with one button that
 * leads to the sign-in page. It takes no props and sends no request, so it looks the same however
 * the user arrives, and it doesn't name the address.
 */
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { Link } from 'react-router';
import { AnimateButton } from '../kit/icons/animate-button';
import { useText } from '../locales/use-text';
import { AuthWrapper } from './auth-wrapper';

export default function CheckMailPage() {
  const text = useText();
  return (
    <AuthWrapper>
      <Stack spacing={3}>
        <Typography variant="h3" component="h1">
          {text('Hi, Check Your Mail')}
        </Typography>
        <Typography color="textSecondary">
          {text('We have sent a password recover instructions to your email.')}
        </Typography>
        <AnimateButton>
          <Button component={Link} to="/login" fullWidth size="large" variant="contained">
            {text('Sign in')}
          </Button>
        </AnimateButton>
      </Stack>
    </AuthWrapper>
  );
}
