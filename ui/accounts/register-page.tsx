/*
 * Frames RegisterForm with a title and, when the build is not hosted, a note that the account
 * stays on this computer.
 */
import Typography from '@mui/material/Typography';
import { useText } from '../locales/use-text';
import { isHosted } from './accounts';
import { AuthWrapper } from './auth-wrapper';
import { PageTitle } from './page-title';
import { RegisterForm } from './register-form';
import { useHasAccounts } from './use-has-accounts';

export default function RegisterPage() {
  // Decides whether the title carries a link to /login. While it is falsy, PageTitle gets
  // undefined and no link is offered.
  const hasAccounts = useHasAccounts();
  const text = useText();
  return (
    <AuthWrapper>
      <PageTitle
        title={text('Sign up')}
        link={hasAccounts ? { to: '/login', label: text('Already have an account?') } : undefined}
      />
      {!isHosted && (
        <Typography color="textSecondary" sx={{ mb: 3 }}>
          {text('Your account stays on this computer.')}
        </Typography>
      )}
      <RegisterForm />
    </AuthWrapper>
  );
}
