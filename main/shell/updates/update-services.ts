/*
 * Creates the updater along with the feature, hands it to the request handlers, and stops it so
 * that a downloaded version can take over.
 */
import type { Feature } from '../../feature';
import { configureAutoUpdater } from './configure-updater';
import { setupUpdateHandlers } from './update-handlers';

export class UpdateServices implements Feature {
  readonly name = 'Update';
  /** None when this build knows no release feed. */
  readonly updater = configureAutoUpdater();

  setupHandlers(): void {
    setupUpdateHandlers(this.updater);
  }

  stop(): void {
    this.updater?.stop();
  }
}
