/*
 * Builds the services of the set history around one database worker and registers their handlers.
 * The constructor wires the objects together and starts no query itself; requests are answered
 * once setupHandlers has passed this object to the handler setup. Two of the services share the
 * rotation object, which fixes part of the order of construction.
 */
import { AppDataSource, type DataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import { AiQueries } from './ai-query/ai-queries';
import { Annotations } from './annotations';
import { HarmonicAnalysis } from './harmonic-analysis';
import { PlayRankings } from './play-rankings';
import { SetComparison } from './set-comparison';
import { SetDetails } from './set-details';
import { setupSetHistoryHandlers } from './set-history-handlers';
import { SetList } from './set-list';
import { TrackHistory } from './track-history';
import { TrackRotation } from './track-rotation';
import { WindowFigures } from './window-figures';

/** What the DJ played, where, how often and what not for long. */
export class SetHistoryServices implements Feature {
  readonly name = 'Set history';

  readonly sets: SetList;
  readonly details: SetDetails;
  readonly comparison: SetComparison;
  readonly figures: WindowFigures;
  readonly rankings: PlayRankings;
  readonly rotation: TrackRotation;
  readonly tracks: TrackHistory;
  readonly harmony: HarmonicAnalysis;
  readonly annotations: Annotations;
  readonly aiQueries: AiQueries;

  /**
   * Defaults are evaluated only for arguments left out, so a test that passes its own database and
   * worker never asks for the shared worker.
   */
  constructor({ path }: Pick<DataSource, 'path'> = AppDataSource, worker = DatabaseWorkerService.getInstance()) {
    this.sets = new SetList(worker);
    this.details = new SetDetails(worker);
    this.comparison = new SetComparison(worker);
    this.figures = new WindowFigures(worker);
    // Must come before the rankings and the track history: both receive this instance, and would
    // receive undefined if it were assigned later.
    this.rotation = new TrackRotation(worker);
    this.rankings = new PlayRankings(worker, this.rotation);
    this.tracks = new TrackHistory(worker, this.rotation);
    this.harmony = new HarmonicAnalysis(worker);
    this.annotations = new Annotations(worker);
    this.aiQueries = new AiQueries(worker, path);
  }

  setupHandlers(): void {
    setupSetHistoryHandlers(this);
  }
}
