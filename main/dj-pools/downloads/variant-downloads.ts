import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { VariantDownload, VariantDownloadRequest, VariantText } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import { desktopShell } from '../../../platform/desktop-shell';
import type { SiteFile } from '../../../platform/shell-sites';
import { flush } from '../../files/rewrite-file';
import { inTurn } from '../../files/turns';
import { whenReleased } from '../../files/when-released';
import { jobs, throttled } from '../../jobs';
import type { LibraryServices } from '../../library/library-services';
import { isLibraryFile } from '../../library/tracks/file-types';
import { sendToMainWindow } from '../../shell/main-window';
import type { PoolSearches } from '../search/pool-searches';
import { ApiDownload, resolveApiDownload } from './api-download';
import type { Arrival, ArrivalProgress } from './arrival-watch';
import { endingOf, inferFileType, inferLyricsVersion } from './file-names';
import { isText } from './is-text';
import { takeIntoLibrary } from './library-ingest';
import type { OutputRouter } from './output-router';
import { PageDownload } from './page-download';

interface Collaborators {
  searches: PoolSearches;
  router: OutputRouter;
  library: LibraryServices;
}

interface Delivery {
  file: SiteFile;
  variant: VariantText;
  /** How the file is called, with its ending. */
  name: string;
}

/**
 * Downloads a version of a song from a record pool into the library. The file arrives in a folder of ours, and gets its
 * name among the user's only when it is whole: the application may end at any moment.
 */
export class VariantDownloads {
  readonly #services: Collaborators;
  #arrivals: Promise<string> | undefined;

  constructor(services: Collaborators) {
    this.#services = services;
  }

  /** The folder where files arrive, without what an earlier start has left there. After a failure the next use tries again. */
  async prepare(): Promise<string> {
    this.#arrivals ??= emptyFolder(join(desktopShell().process.userDataFolder, 'pool-downloads'));
    try {
      return await this.#arrivals;
    } catch (error) {
      this.#arrivals = undefined;
      throw error;
    }
  }

  download(request: VariantDownloadRequest): Promise<VariantDownload> {
    const { slug, variantId } = request;
    return jobs.run(async (signal) => {
      const onProgress = throttled((progress: ArrivalProgress) =>
        sendToMainWindow('dj:pools:download-progress', { slug, variantId, ...progress }),
      );
      const delivery = await this.#fetch(request, { folder: await this.prepare(), signal, onProgress });
      onProgress.flush();
      return this.#store(slug, delivery);
    });
  }

  async #fetch(request: VariantDownloadRequest, arrival: Arrival): Promise<Delivery> {
    const { searches } = this.#services;
    const { slug, variantId, artist = '', title = '' } = request;
    const plan = resolveApiDownload(request, searches);
    if (plan) {
      const known = request.variant ?? searches.latestOf(slug)?.variants.find(({ id }) => id === variantId);
      const file = await new ApiDownload(searches, request, plan).run(arrival);
      return { file, variant: known ?? { artist, title, variantLabel: '' }, name: file.offeredName };
    }
    // If several files came at once, nobody could tell which belongs to which click.
    const download = () => new PageDownload(searches, request, arrival).run();
    const { file, variant } = await inTurn(`downloads from ${slug}`, download);
    const isNamed = variant.artist || variant.title;
    const name = `${variant.artist} - ${variant.title}${endingOf(file.offeredName) || '.bin'}`;
    return { file, variant, name: isNamed ? name : file.offeredName };
  }

  async #store(slug: string, { file, variant, name }: Delivery): Promise<VariantDownload> {
    const { router, library } = this.#services;
    // Whoever reads it goes by its ending.
    const path = file.path + endingOf(name);
    try {
      if (isLibraryFile(name) && (await isText(file.path))) throw new Refusal('download-no-song', { slug });
      await whenReleased(() => rename(file.path, path));
      // A power cut must not leave an empty file under the song's name.
      await flush(path);
      const facts = {
        sourcePoolSlug: slug,
        fileType: inferFileType(variant),
        lyricsVersion: inferLyricsVersion(variant),
        genre: await this.#readGenre(path),
      };
      return await takeIntoLibrary(await router.store(path, facts, { name, label: variant.variantLabel }), library);
    } catch (error) {
      await Promise.all([file.path, path].map((leftover) => rm(leftover, { force: true })));
      throw error;
    }
  }

  /** Sites do not tell it in their lists, and rules may ask for it. */
  async #readGenre(filePath: string): Promise<string | undefined> {
    if (!isLibraryFile(filePath)) return undefined;
    const reading = await this.#services.library.tagReaders.read({ filePath, folderPath: await this.prepare() });
    return reading.state === 'read' ? reading.tags.genre?.join(', ') : undefined;
  }
}

async function emptyFolder(path: string): Promise<string> {
  // After the application was killed, a site's browser can still hold a file for a moment.
  await rm(path, { recursive: true, force: true, maxRetries: 5 });
  await mkdir(path, { recursive: true });
  return path;
}
