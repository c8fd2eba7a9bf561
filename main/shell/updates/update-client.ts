import { Refusal } from '../../../common/refusal';
import type { UpdateDownloadProgress, UpdateReleaseInfo } from '../../../common/updates';

/** The feed has a trouble of its own, which may be over in a moment. */
export class FeedTrouble<Key extends 'update-unreachable' | 'update-feed'> extends Refusal<Key> {}

/** Where new versions come from, and how they get here. */
export interface UpdateClient {
  /** The newest release that there is, whether or not it runs here already. */
  latestRelease(): Promise<UpdateReleaseInfo>;
  /** Brings the release here, checked and ready to start. */
  download(release: UpdateReleaseInfo, onProgress: (progress: UpdateDownloadProgress) => void): Promise<void>;
  /** Quits and starts the downloaded version. Returns only where nothing can be installed, as in a development run. */
  quitAndInstall(): Promise<void>;
  /** The application quits. What was downloaded runs at its next start. */
  finish(): void;
}
