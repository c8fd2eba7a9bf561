import type { PoolRequest, WantedTrack } from '../../../common/dj-pools';
import { handleWithAuth } from '../../shell/requests';
import type { PoolCatalogService } from '../catalogue/pool-catalogue';
import type { VariantDownloads } from '../downloads/variant-downloads';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import type { PoolSearches } from './pool-searches';
import { resolvePreviewForPool } from './previews';

interface Collaborators {
  catalog: PoolCatalogService;
  sessions: PoolSessionManager;
  searches: PoolSearches;
  downloads: VariantDownloads;
}

/** What the window asks of the sites of record pools: songs, previews and files. */
export function setupSearchHandlers({ catalog, sessions, searches, downloads }: Collaborators): void {
  const read = ({ slug, artist, title }: PoolRequest & WantedTrack) =>
    [catalog.requirePool(slug).slug, { artist, title }] as const;

  handleWithAuth('dj:pools:search-track', (_request, payload) => {
    const [slug, track] = read(payload);
    const { recipe, interactive } = payload;
    if (interactive === false) return searches.searchInBackground({ slug, track, recipe });
    return searches.search(slug, track, recipe);
  });
  handleWithAuth('dj:pools:open-search', (_request, payload) => searches.openSearch(...read(payload), payload.recipe));
  handleWithAuth('dj:pools:report-recipe', (_request, payload) => searches.captureForReport(...read(payload)));
  handleWithAuth('dj:pools:resolve-preview', (_request, payload) =>
    resolvePreviewForPool(payload, { catalog, sessions, searches }),
  );
  handleWithAuth('dj:pools:download-variant', (_request, payload) => {
    catalog.requirePool(payload?.slug);
    return downloads.download(payload);
  });
}
