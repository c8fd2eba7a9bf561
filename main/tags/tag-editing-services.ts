/*
 * Builds the parts of tag editing around one database and connects them. Tools change tags through
 * a shared editor, which works on the library and the change log; after an edit the queue is told,
 * and its writer brings the changes into the files. The constructor only wires things up. Requests
 * are answered after setupHandlers, files are written once the user is signed in, and stop has to
 * be awaited before the database is closed.
 */
import { AppDataSource, type DataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { DjHandOver } from '../dj/hand-over/dj-hand-over';
import type { PropagationServices } from '../dj/propagation/propagation-services';
import type { Feature } from '../feature';
import type { LibraryServices } from '../library/library-services';
import { logger } from '../logger';
import { onAuthenticated } from '../shell/requests';
import { setupMetadataQueueHandlers } from './change-log/change-log-handlers';
import { ChangeLogRepository } from './change-log/change-log-repository';
import { TagEditor } from './change-log/tag-editor';
import { TagUndo } from './change-log/tag-undo';
import { setupGenreIpcHandlers } from './genres/genre-handlers';
import { GenreService } from './genres/genre-service';
import { MetadataQueueProcessor } from './queue/metadata-queue-processor';
import { QueuedChanges } from './queue/queued-changes';
import { TrackWriter } from './queue/track-writer';
import { SearchStateRepository } from './suggestions/search-state-repository';
import { setupMetadataSearchIpcHandlers, setupMetadataSearchStateHandlers } from './suggestions/suggestion-handlers';
import { TagApplication } from './suggestions/tag-application';
import { setupTextToolsHandlers } from './text-tools/text-tools-handlers';

interface Collaborators {
  library: {
    tracks: LibraryServices['tracks'];
    tagReaders: Pick<LibraryServices['tagReaders'], 'read'>;
    volumes: Pick<LibraryServices['volumes'], 'drives'>;
  };
  dj: {
    propagation: Pick<PropagationServices, 'presence' | 'serato' | 'virtualDj'>;
    handOver: Pick<DjHandOver, 'addTags' | 'run'>;
  };
  worker?: Pick<DatabaseWorkerService, 'query' | 'queryJson'>;
  /** Between two files. */
  pauseMs?: number;
}

/** Changes of tags: made by the user's tools, remembered, written into the files, and taken back. */
export class TagEditingServices implements Feature {
  readonly name = 'Tag editing';

  readonly queue: MetadataQueueProcessor;
  readonly log: ChangeLogRepository;
  readonly editor: TagEditor;
  readonly undo: TagUndo;
  readonly searchState: SearchStateRepository;
  readonly application: TagApplication;
  readonly genres: GenreService;
  readonly #collaborators: Collaborators;
  readonly #db: DataSource;

  constructor(collaborators: Collaborators, db: DataSource = AppDataSource) {
    // The shared worker is fetched only if none was passed in, so a test can run without it.
    const { library, dj, worker = DatabaseWorkerService.getInstance(), pauseMs } = collaborators;
    this.#collaborators = collaborators;
    this.#db = db;
    const { tracks } = library;
    const { drives } = library.volumes;
    const changes = new QueuedChanges(db);
    const { handOver } = dj;
    // Writer and queue get the same changes and the same hand-over, so both work on one state.
    const writer = new TrackWriter({ changes, handOver, tracks, drives });
    this.queue = new MetadataQueueProcessor({ changes, handOver, tracks, writer, pauseMs });
    this.log = new ChangeLogRepository(db);
    // Called through an arrow function because the genre service, which #follow needs, is built
    // further down. It must exist by the first edit, not before.
    this.editor = new TagEditor({ tracks, log: this.log, onEdited: () => this.#follow() }, db);
    // Gets this object while it is being built: queue, log and editor are set by now, while
    // searchState, application and genres are not. Moving this line up would take more away from
    // it.
    this.undo = new TagUndo(this);
    this.searchState = new SearchStateRepository(db, worker);
    const { editor, searchState } = this;
    this.application = new TagApplication({ editor, searchState, dj: { ...dj.propagation, handOver }, tracks, drives });
    this.genres = new GenreService({ editor: this.editor, worker });
  }

  setupHandlers(): void {
    const { library, dj } = this.#collaborators;
    setupGenreIpcHandlers(this.genres);
    const { presence } = dj.propagation;
    setupMetadataSearchIpcHandlers({ application: this.application, presence, tagReaders: library.tagReaders });
    setupMetadataSearchStateHandlers(this.searchState);
    setupMetadataQueueHandlers(this);
    setupTextToolsHandlers(this.editor, this.#db);
    // Writing waits for the sign-in, although the queue exists from the constructor on.
    onAuthenticated(() => {
      this.queue.start();
      logger.info('Metadata queue processor started (post-auth)');
    });
  }

  /** For when the library was emptied. */
  forgetTracks(): void {
    this.queue.forgetTracks();
    // The cached genres were gathered from the tracks that are gone.
    this.genres.invalidateCache();
  }

  /**
   * Resolves when the queue has stopped, after which it no longer needs the database.
   */
  async stop(): Promise<void> {
    await this.queue.stop();
  }

  /**
   * Runs after edits by any tool that uses the shared editor, so a tool need not wake the queue
   * itself. The genres are dropped too, since an edit may have changed them.
   */
  #follow(): void {
    this.queue.enqueueChanges();
    this.genres.invalidateCache();
  }
}
