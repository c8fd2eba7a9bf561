import { join } from 'node:path';
import type { PageServer } from '../shell/page-server';
import { accountServer } from './account-server';
import { LocalAccounts } from './local-accounts';
import { localCloud } from './local-cloud';
import { PhotoStore } from './photo-store';

/** What stands in for the hosted accounts and the cloud, each under the host that the window asks. */
export function localServices(folder: string, now?: () => number) {
  const accounts = new LocalAccounts(folder, now);
  return {
    accounts: accountServer(accounts, new PhotoStore(folder)),
    cloud: localCloud(join(folder, 'cloud'), accounts),
  };
}

export function mountLocalServices(server: PageServer, userDataFolder: string): void {
  const { accounts, cloud } = localServices(join(userDataFolder, 'accounts'));
  server.mount('accounts', accounts);
  server.mount('cloud', cloud);
}
