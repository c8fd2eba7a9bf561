/*
 * Shows the sign-in form if there are accounts and sends the user to registration if there are
 * none. The link to registration is withheld while a sign-in runs.
 */
import { Navigate, useLocation } from 'react-router';
import { useText } from '../locales/use-text';
import { AuthWrapper } from './auth-wrapper';
import { LoginForm } from './login-form';
import { PageTitle } from './page-title';
import { useAuth } from './use-auth';
import { useHasAccounts } from './use-has-accounts';

export default function LoginPage() {
  const { loading } = useAuth();
  const { state } = useLocation();
  const hasAccounts = useHasAccounts();
  const text = useText();
  // Undefined means not known yet; drawing nothing avoids a flash of the wrong page.
  if (hasAccounts === undefined) return null;
  if (!hasAccounts) return <Navigate to="/register" replace state={state} />;
  return (
    <AuthWrapper>
      <PageTitle
        title={text('Login')}
        link={loading ? undefined : { to: '/register', label: text("Don't have an account?") }}
      />
      <LoginForm />
    </AuthWrapper>
  );
}
