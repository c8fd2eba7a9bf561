import { type ReactNode, useEffect } from 'react';
import { createPath, Navigate, useLocation, useNavigate } from 'react-router';
import { AccessDeniedPage } from './access-denied-page';
import { useAuth } from './use-auth';
import { hasRouteAccess, needsEmailVerification } from './user-profile';

/** Where a user lands who asked for no page in particular: the start page chooses. */
const DEFAULT_SIGNED_IN_PATH = '/';

const SIGN_IN_PATHS = [
  '/login',
  '/register',
  '/forgot-password',
  '/reset-password',
  '/check-mail',
  '/code-verification',
  '/verify-email',
];

/** Keeps visitors out of the application and remembers the page that they asked for. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const { isLoggedIn, isInitialized } = useAuth();
  const address = createPath(useLocation());
  const navigate = useNavigate();

  useEffect(() => {
    if (isInitialized && !isLoggedIn) navigate('/login', { replace: true, state: { from: address } });
  }, [isInitialized, isLoggedIn, address, navigate]);

  return isInitialized && children;
}

export function RequireVerifiedEmail({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const navigate = useNavigate();

  useEffect(() => {
    if (needsEmailVerification(user)) {
      navigate('/verify-email', { replace: true, state: { from: DEFAULT_SIGNED_IN_PATH } });
    }
  }, [user, navigate]);

  return children;
}

/** Moves a signed-in user on from the sign-in pages. */
export function AuthLayoutGuard({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  // Only a change of the user leads on: the same user may have opened another page in the meantime.
  const isSignedIn = Boolean(user);
  const isVerified = !needsEmailVerification(user);
  const { pathname } = useLocation();
  const target = useReturnPath();
  const navigate = useNavigate();

  useEffect(() => {
    if (!isSignedIn) return;
    if (!isVerified) {
      if (pathname !== '/verify-email') navigate('/verify-email', { replace: true, state: { from: target } });
    } else if (pathname === '/' || SIGN_IN_PATHS.some((path) => pathname.startsWith(path))) {
      navigate(target, { replace: true, state: { from: '' } });
    }
  }, [isSignedIn, isVerified, pathname, target, navigate]);

  return children;
}

/** The page that a guard has promised to return to. */
function useReturnPath(): string {
  const { state } = useLocation();
  return (state as { from?: string } | null)?.from || DEFAULT_SIGNED_IN_PATH;
}

interface ProtectedRouteProps {
  children: ReactNode;
  requiredPermissions?: string[];
  requiredRoles?: string[];
  fallbackPath?: string;
  showAccessDenied?: boolean;
}

/** Guards a single page that asks for a user, and perhaps for roles or permissions. */
export function ProtectedRoute({
  children,
  requiredPermissions,
  requiredRoles,
  fallbackPath = '/login',
  showAccessDenied = true,
}: ProtectedRouteProps) {
  const { isInitialized, user } = useAuth();
  const location = useLocation();

  if (!isInitialized) return null;
  if (!user) return <Navigate to={fallbackPath} replace state={{ from: createPath(location) }} />;
  if (hasRouteAccess(user, requiredPermissions, requiredRoles)) return children;
  if (!showAccessDenied) return <Navigate to={fallbackPath} replace />;
  return <AccessDeniedPage requiredRoles={requiredRoles} requiredPermissions={requiredPermissions} />;
}
