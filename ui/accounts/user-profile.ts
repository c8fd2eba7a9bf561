/**
 * Defines the user record and answers what its owner may do, as functions of that record alone.
 * Route access builds on the role and permission checks; a missing user is refused access and has
 * nothing to verify either.
 */
export const DEFAULT_ROLE = 'user';

const ROLE_PERMISSIONS: Record<string, readonly string[]> = {
  [DEFAULT_ROLE]: ['read', 'write'],
};

/** The signed-in user's record, as the window keeps it. */
export interface UserProfile {
  id: string;
  email: string;
  name: string;
  displayName?: string;
  firstName?: string;
  lastName?: string;
  avatar?: string;
  image?: string;
  phoneNumber?: string;
  emailVerified: boolean;
  role: string;
  permissions: string[];
  /** The ways to sign in that are linked to the account: "password", "google.com", ... */
  providers: string[];
  createdAt: string;
  lastLoginAt: string;
  rememberMe: boolean;
  djTypes?: string[];
  customClaims?: { permissions?: string[] };
}

/**
 * One of three sources is enough: the user's own list, the role's list or the custom claims. A
 * role without an entry in the table gives undefined, which grants nothing.
 */
export function hasPermission(user: UserProfile | null, permission: string): boolean {
  if (!user) return false;
  const granted = [user.permissions, ROLE_PERMISSIONS[user.role], user.customClaims?.permissions];
  return granted.some((permissions) => permissions?.includes(permission));
}

export function hasRole(user: UserProfile | null, role: string | readonly string[]): boolean {
  if (!user?.role) return false;
  return typeof role === 'string' ? role === user.role : role.includes(user.role);
}

function hasAllPermissions(user: UserProfile | null, permissions: readonly string[]): boolean {
  return permissions.every((permission) => hasPermission(user, permission));
}

/**
 * Roles are alternatives, permissions are cumulative. Empty lists ask for nothing, but a user is
 * still needed: without the first check, every() on an empty list would let null through.
 */
export function hasRouteAccess(
  user: UserProfile | null,
  permissions: readonly string[] = [],
  roles: readonly string[] = [],
): boolean {
  if (!user) return false;
  return (roles.length === 0 || hasRole(user, roles)) && hasAllPermissions(user, permissions);
}

/** Signed in with the account of another service, which has checked the address already. */
function isSsoUser({ providers }: UserProfile): boolean {
  return providers.some((provider) => provider !== 'password' && provider !== 'email');
}

export function needsEmailVerification(user: UserProfile | null): boolean {
  return user !== null && !isSsoUser(user) && user.providers.includes('password') && !user.emailVerified;
}
