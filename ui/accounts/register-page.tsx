import { useText } from '../locales/use-text';
import { AuthWrapper } from './auth-wrapper';
import { PageTitle } from './page-title';
import { RegisterForm } from './register-form';

export default function RegisterPage() {
  const text = useText();
  return (
    <AuthWrapper>
      <PageTitle title={text('Sign up')} link={{ to: '/login', label: text('Already have an account?') }} />
      <RegisterForm />
    </AuthWrapper>
  );
}
