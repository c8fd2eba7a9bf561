import type { Site, SiteRequest } from '../../shell-sites';

/** What the frames of a site's pages have asked for and not got yet: a file, for example, that comes after the next click. */
export class AwaitedFrames {
  readonly #open = new Set<SiteRequest>();

  constructor(site: Pick<Site, 'on'>) {
    site.on('request', (request) => {
      if (request.kind === 'document' && !request.isPage && request.view) this.#open.add(request);
    });
    site.on('failure', (request) => this.#open.delete(request));
    site.on('answer', (answered, { status, headers }) => {
      this.#open.delete(answered);
      const staysHere =
        status >= 300 || headers['content-disposition'] || !headers['content-type']?.startsWith('text/');
      if (!answered.isPage || staysHere) return;
      // With a new page, all that the last one waited for is gone.
      for (const request of this.#open) if (request.view === answered.view) this.#open.delete(request);
    });
  }

  get addresses(): string[] {
    return [...this.#open].map(({ url }) => url);
  }
}
