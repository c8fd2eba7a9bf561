/*
 * Builds the objects that deal with markers and ties them to the start and end of the application.
 * An edit passes from the request handlers to `edits`, and from there by way of `writeBack` into
 * the file.
 */
import type { DataSource } from '../../database/data-source';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import type { Feature } from '../../feature';
import type { TagReaders } from '../../library/tags/tag-readers';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { FileMarkers } from './file-markers';
import { MarkerEdits } from './marker-edits';
import { setupMarkerHandlers } from './marker-handlers';
import { MarkerWriteBack } from './marker-write-back';
import { TrackData } from './track-data';

interface Collaborators {
  tracks: Pick<TrackRepository, 'getTrackFile'>;
  tagReaders: Pick<TagReaders, 'read'>;
  worker: SqlQueryRunner;
}

/** The cue points, loops and colours of single tracks: asked for, edited, and carried into the files. */
export class MarkerServices implements Feature {
  readonly name = 'DJ markers';

  readonly fileMarkers: FileMarkers;
  readonly writeBack: MarkerWriteBack;
  readonly edits: MarkerEdits;
  readonly trackData: TrackData;

  constructor(library: Collaborators, db: DataSource) {
    // The order matters: `writeBack` needs `fileMarkers`, and `edits` receives this whole object,
    // in which `trackData` is not yet set at that moment.
    this.fileMarkers = new FileMarkers(library, db);
    this.writeBack = new MarkerWriteBack(this.fileMarkers, db);
    this.edits = new MarkerEdits(this, db);
    this.trackData = new TrackData(library, db);
  }

  setupHandlers(): void {
    setupMarkerHandlers(this);
  }

  /** Edits of the last moment still reach the files. */
  stop(): Promise<void> {
    // Waits for the writes that are pending or running and drops the timer for another try.
    return this.writeBack.stop();
  }
}
