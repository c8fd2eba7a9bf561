import { useText } from '../locales/use-text';
import { AuthWrapper } from './auth-wrapper';
import { LoginForm } from './login-form';
import { PageTitle } from './page-title';
import { useAuth } from './use-auth';

export default function LoginPage() {
  const { loading } = useAuth();
  const text = useText();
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
