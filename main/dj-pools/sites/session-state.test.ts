import { expect, it } from 'vitest';
import { classifySession } from './session-state';

const signs = { hasMarker: false, hasLoginForm: false, looksSignedOut: false, isChallenged: false };
const page = { url: 'https://www.pool.test/', status: 200, signs };

it.each([
  ['signed_in', 'a page for members only', page],
  ['signed_in', 'an account menu beside a form', { ...page, signs: { ...signs, hasMarker: true, hasLoginForm: true } }],
  ['signed_out', 'a home page that only links to its form', { ...page, signs: { ...signs, looksSignedOut: true } }],
  ['signed_out', 'a way that ends at the sign-in page', { ...page, url: 'https://www.pool.test/Sign-In/?next=/' }],
  ['signed_out', 'a refusal', { ...page, status: 401, signs: undefined }],
  ['signed_out', 'a forbidden page with a form', { ...page, status: 403, signs: { ...signs, hasLoginForm: true } }],
  ['unknown', 'a forbidden page', { ...page, status: 403 }],
  ['unknown', 'a broken site', { ...page, status: 503, signs: { ...signs, hasMarker: true } }],
  ['unknown', 'a challenge', { ...page, signs: { ...signs, isChallenged: true, hasLoginForm: true } }],
  ['unknown', 'an empty page', { ...page, signs: undefined }],
] as const)('takes the visitor for %s at %s', (state, _what, seen) => {
  expect(classifySession(seen)).toBe(state);
});
