/*
 * Puts together the services that find duplicates, list them and carry out decisions, and links
 * them to the library, the DJ programs and the playlists. They share one database and one worker,
 * and each is built after those it is given. Requests are answered once setupHandlers has run,
 * which also starts the schedule; stop ends that schedule.
 */
import { AppDataSource, type DataSource } from '../database/data-source';
import { DatabaseWorkerService, type SqlQueryRunner } from '../database/worker/database-worker-service';
import type { DjServices } from '../dj/dj-services';
import type { Feature } from '../feature';
import type { LibraryServices } from '../library/library-services';
import type { PlaylistServices } from '../playlists/playlist-services';
import { ClusterViews } from './clusters/cluster-views';
import { DuplicateClusters } from './clusters/duplicate-clusters';
import { TrackPrograms } from './clusters/track-programs';
import { setupDuplicateHandlers } from './duplicate-handlers';
import { DuplicateResolver } from './duplicate-resolver';
import { findFpcalc } from './fingerprints/find-fpcalc';
import { FingerprintGenerationService } from './fingerprints/fingerprint-generation';
import { setupFingerprintHandlers } from './fingerprints/fingerprint-handlers';
import { AudioFingerprintRepository } from './fingerprints/fingerprint-repository';
import { HiddenPairs } from './hidden-pairs';
import { DuplicateScanner } from './scan/duplicate-scanner';
import { DuplicateScans } from './scan/duplicate-scans';
import { ScanSchedule } from './scan-schedule';

/**
 * Names only the members that are used here, so a test can pass a small object instead of whole
 * services.
 */
interface Collaborators {
  library: {
    deletion: Pick<LibraryServices['deletion'], 'fileDeleter'>;
    volumes: Pick<LibraryServices['volumes'], 'drives'>;
    libraryScan: Pick<LibraryServices['libraryScan'], 'isLibraryScanningActive'>;
  };
  dj: {
    crates: {
      crates: Pick<DjServices['crates']['crates'], 'getCratesForTracksBulk'>;
      service: Pick<DjServices['crates']['service'], 'replaceTrackInAllCrates'>;
    };
    handOver: Pick<DjServices['handOver'], 'addCrates'>;
  };
  playlists: { associations: Pick<PlaylistServices['associations'], 'replaceFile'> };
}

/** Finds songs that the library has more than once, and does what the user decides about them. */
export class DuplicateServices implements Feature {
  readonly name = 'Duplicate';

  readonly scans: DuplicateScans;
  readonly scanner: DuplicateScanner;
  readonly schedule: ScanSchedule;
  readonly clusters: DuplicateClusters;
  readonly views: ClusterViews;
  readonly hiddenPairs: HiddenPairs;
  readonly resolver: DuplicateResolver;
  readonly fingerprints: AudioFingerprintRepository;
  readonly generation: FingerprintGenerationService;

  /**
   * The defaults are evaluated only when an argument is left out: with a worker given, getInstance
   * is not called.
   */
  constructor(
    { library, dj, playlists }: Collaborators,
    db: DataSource = AppDataSource,
    worker: SqlQueryRunner = DatabaseWorkerService.getInstance(),
  ) {
    // The order of these lines matters. A field that is read before its line has run is still
    // undefined, and the service built from it would keep that.
    this.scans = new DuplicateScans(db);
    // The scanner gets the path of the database, not the open connection.
    this.scanner = new DuplicateScanner(this.scans, db.path);
    this.schedule = new ScanSchedule({
      scans: this.scans,
      scanner: this.scanner,
      libraryScan: library.libraryScan,
      worker,
    });
    this.views = new ClusterViews(db, worker, new TrackPrograms(db, dj.crates.crates));
    // The handlers also use these views directly, to enrich pairs; the pages are built by the same
    // object.
    this.clusters = new DuplicateClusters(worker, this.views);
    this.hiddenPairs = new HiddenPairs(db);
    // The resolver writes to the same hidden pairs that the handlers list, remove and clear.
    this.resolver = new DuplicateResolver(db, {
      hiddenPairs: this.hiddenPairs,
      fileDeleter: library.deletion.fileDeleter,
      drives: library.volumes.drives,
      crates: dj.crates.service,
      handOver: dj.handOver,
      associations: playlists.associations,
    });
    this.fingerprints = new AudioFingerprintRepository(db, worker);
    this.generation = new FingerprintGenerationService(this.fingerprints, findFpcalc());
  }

  /**
   * The handlers take the services out of this object, so it must be fully built by now. The
   * schedule starts last, when its scans can already be asked about and cancelled.
   */
  setupHandlers(): void {
    setupDuplicateHandlers(this);
    setupFingerprintHandlers(this);
    this.schedule.start();
  }

  /**
   * Ends the schedule and nothing else here; the handlers stay registered.
   */
  stop(): void {
    this.schedule.stop();
  }
}
