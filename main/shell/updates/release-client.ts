/*
 * Joins the feed, which fetches and verifies, to the installation folder, which unpacks and
 * switches. A download only puts the new version beside the others. The launcher is pointed at it
 * in `finish`, which the updater calls when it stops.
 */
import { Refusal } from '../../../common/refusal';
import type { UpdateDownloadProgress } from '../../../common/updates';
import { desktopShell } from '../../../platform/desktop-shell';
import type { Installation } from './installation';
import type { Release, ReleaseFeed } from './release-feed';
import type { UpdateClient } from './update-client';

/** Takes new versions from the maker's feed into the folder of this installation. */
export class ReleaseClient implements UpdateClient {
  #downloaded: string | undefined;
  readonly #feed: ReleaseFeed;
  readonly #installation: Installation;

  constructor(feed: ReleaseFeed, installation: Installation) {
    this.#feed = feed;
    this.#installation = installation;
  }

  async latestRelease(): Promise<Release> {
    const release = await this.#feed.latestRelease();
    if (this.#installation.isRefused(release.version)) {
      throw new Refusal('update-unstartable', { version: release.version });
    }
    return release;
  }

  async download(release: Release, onProgress: (progress: UpdateDownloadProgress) => void): Promise<void> {
    if (this.#downloaded === release.version) return;
    try {
      this.#installation.prepare();
      await this.#feed.download(release, this.#installation.packageFile, onProgress);
      await this.#installation.unpack(release.version);
      // Set only after unpacking has succeeded: a failed download can be tried again, and `finish`
      // never switches to a version that is half there.
      this.#downloaded = release.version;
    } finally {
      this.#installation.clean();
    }
  }

  quitAndInstall(): Promise<void> {
    desktopShell().process.relaunch();
    // Never settles, so that a start-up waiting for the installation does not go on while the
    // application quits.
    return new Promise(() => undefined);
  }

  finish(): void {
    if (this.#downloaded) this.#installation.switchTo(this.#downloaded);
  }
}
