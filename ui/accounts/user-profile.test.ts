/*
 * Tables of cases pin down who still has to verify an address and who may enter a route.
 */
import { expect, test } from 'vitest';
import { hasRouteAccess, needsEmailVerification, type UserProfile } from './user-profile';

const user = (fields: Partial<UserProfile>) =>
  ({ role: 'user', permissions: [], providers: [], emailVerified: false, ...fields }) as unknown as UserProfile;

// A second provider such as google.com makes verification needless, and so does an empty provider
// list.
test.each([
  [null, false],
  [user({ providers: ['password'] }), true],
  [user({ providers: ['password'], emailVerified: true }), false],
  [user({ providers: ['password', 'google.com'] }), false],
  [user({ providers: [] }), false],
])('%o has to verify the address: %s', (who, expected) => expect(needsEmailVerification(who)).toBe(expected));

// Permissions must all be granted, from the role or the custom claims, while one matching role is
// enough.
test.each([
  [null, [], [], false],
  [user({}), [], [], true],
  [user({}), ['write'], [], true],
  [user({}), ['publish'], [], false],
  [user({ customClaims: { permissions: ['publish'] } }), ['write', 'publish'], ['admin', 'user'], true],
  [user({}), ['write'], ['admin'], false],
])('%o with permissions %o and roles %o may enter: %s', (who, permissions, roles, expected) =>
  expect(hasRouteAccess(who, permissions, roles)).toBe(expected),
);
