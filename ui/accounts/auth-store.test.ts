/*
 * Checks that cached answers outlast a sign-out when the same user returns, and are gone once
 * another one signs in.
 */
import { expect, test } from 'vitest';
import { queryClient } from '../services/query-client';
import { useAuthStore } from './auth-store';
import type { UserProfile } from './user-profile';

test('the next user sees nothing that the window has asked for another one', () => {
  const { login, logout } = useAuthStore.getState();
  const signIn = (id: string) => login({ id } as UserProfile);
  const answer = ['support', 'ticket'];

  signIn('kim');
  queryClient.setQueryData(answer, 'Dear Kim');
  logout();
  // Signing out leaves the last id noted, so Kim's return forgets nothing.
  signIn('kim');
  expect(queryClient.getQueryData(answer)).toBe('Dear Kim');
  logout();
  signIn('ada');
  expect(queryClient.getQueryData(answer)).toBeUndefined();
});
