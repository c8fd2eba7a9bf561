import { hostedSettings } from '../services/hosted-settings';
import type { AccountService } from './account-service';

/** A hosted account can be verified by e-mail and belong to a Google user; one on this computer can not. */
export const isHosted = hostedSettings !== undefined;

/** The hosted client is heavy: a copy without its settings never loads it. */
export const accounts: Promise<AccountService> = isHosted
  ? import('./hosted-accounts').then(({ HostedAccounts }) => new HostedAccounts())
  : import('./local-accounts').then(({ LocalAccounts }) => new LocalAccounts());
