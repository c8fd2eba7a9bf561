import { PoolPreviews, type PreviewPool } from './dj-pools/pool-previews';
import { serveLibraryAudio } from './library/audio/library-audio';
import type { PageServer } from './shell/page-server';

interface SchemeOptions {
  /** The record pools whose previews the window may play. */
  previewPools(): PreviewPool[];
  /** The host that serves the previews of DJ City. */
  djCityPreviewHost: string | undefined;
}

/** Answers what the window's pages fetch and play at `harbenlow://` addresses. */
export function mountSchemeRequests(pages: PageServer, { previewPools, djCityPreviewHost }: SchemeOptions): void {
  const previews = new PoolPreviews(previewPools, djCityPreviewHost);
  pages.mount('audio', serveLibraryAudio);
  pages.mount('djcity-preview', previews.serveDjCity);
  pages.mount('djpool-preview', previews.servePool);
}
