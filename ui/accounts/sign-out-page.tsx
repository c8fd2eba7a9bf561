import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { useAuth } from './use-auth';

/** A page of its own, so that the one before can ask its user about what would be lost. */
export default function SignOutPage() {
  const { logout } = useAuth();
  const navigate = useNavigate();
  useEffect(() => {
    const signOut = async () => {
      try {
        await logout();
        void navigate('/login', { replace: true, state: { from: '' } });
      } catch (error) {
        console.error('Failed to sign out:', error);
        void navigate(-1);
      }
    };
    void signOut();
  }, [logout, navigate]);
  return null;
}
