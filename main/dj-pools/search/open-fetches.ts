import type { Site, SiteRequest, SiteView } from '../../../platform/shell-sites';

/** What the page of a view has asked for and not got yet. Results may be among it. */
export class OpenFetches {
  readonly #open = new Set<SiteRequest>();
  readonly #stops: (() => void)[];

  constructor(site: Site, view: SiteView) {
    const close = (request: SiteRequest) => this.#open.delete(request);
    this.#stops = [
      site.on('request', (request) => {
        if (request.view !== view) return;
        // The page before it has left with all that it waited for.
        if (request.isPage) this.#open.clear();
        if (request.kind === 'fetch' || request.kind === 'xhr') this.#open.add(request);
      }),
      site.on('answer', close),
      site.on('failure', close),
    ];
  }

  get areThere(): boolean {
    return this.#open.size > 0;
  }

  stopWatching(): void {
    for (const stop of this.#stops) stop();
  }
}
