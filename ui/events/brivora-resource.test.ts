import { expect, test, vi } from 'vitest';
import { Refusal } from '../../common/refusal';

vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({}) }));
const { isBrivoraConnectionLost } = await import('./brivora-resource');

test.each([
  [new Refusal('brivora-not-connected'), true],
  [new Error('Brivora API 401: The token has run out'), true],
  [new Error('Brivora API 500: Database not connected'), false],
])('%s means a lost connection: %s', (error, isLost) => expect(isBrivoraConnectionLost(error)).toBe(isLost));
