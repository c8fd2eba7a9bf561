import { join } from 'node:path';
import { accountServer } from './account-server';
import { LocalAccounts } from './local-accounts';
import { localCloud } from './local-cloud';
import { PhotoStore } from './photo-store';

/** What stands in for the hosted accounts and the cloud, each to be mounted on the page server under its name. */
export function localServices(folder: string, now?: () => number) {
  const accounts = new LocalAccounts(folder, now);
  return {
    accounts: accountServer(accounts, new PhotoStore(folder)),
    cloud: localCloud(join(folder, 'cloud'), accounts),
  };
}
