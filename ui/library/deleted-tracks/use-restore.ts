/*
 * Runs a restore from the first request to the last notice. `request` sends the ids and adds the
 * answer to the counts from before; without conflicts `report` tells the result at once, otherwise
 * the counts wait in a `ConflictWalk`. Each answer of the user passes through `decide`, which
 * steps on, ends the walk, or sends a second request for the ids marked for overwriting. That
 * request receives the walk as its earlier outcome, so the final counts cover both rounds.
 */
import { useCallback, useState } from 'react';
import type { Failure } from '../../../common/failures';
import type { RestoreConflict, RestoreDeletedRequest } from '../../../common/library';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { stopDeletedCopies } from './deleted-copy';
import { useRestoreDeletedFiles } from './use-deleted-files';

interface Outcome {
  restored: number;
  /** Tracks that are back without their files. */
  missing: number;
  failed: number;
  failure?: Failure;
}

/**
 * Shared by all first requests. `request` builds a new outcome and never changes the one it is
 * given.
 */
const NOTHING_YET: Outcome = { restored: 0, missing: 0, failed: 0 };

/** The files whose old place is taken, one of which the user is asked about. */
interface ConflictWalk extends Outcome {
  conflicts: RestoreConflict[];
  current: number;
  toOverwrite: number[];
}

/**
 * Restores deleted files. Where the old place of one is taken the user decides. Only what may overwrite is then asked for
 * again, and one notice in the end tells of all files together.
 */
export function useRestore() {
  const { mutateAsync, isPending } = useRestoreDeletedFiles();
  const [walk, setWalk] = useState<ConflictWalk>();
  const text = useText();

  const report = useCallback(
    ({ restored, missing, failed, failure }: Outcome) => {
      const withReason = (outcome: string) =>
        failure ? text('restore.reason', { outcome, message: explainFailure(failure, text) }) : outcome;
      if (missing > 0) showNotice(text('restore.missing', { count: missing }), 'warning');
      // The warning has said everything when files are missing and nothing else happened. With 3
      // restored, 1 missing and 1 failed, a second notice follows.
      if (restored === 0 && failed === 0 && missing > 0) return;
      if (restored === 0) showNotice(withReason(text('restore.nothing')), 'error');
      else if (failed > 0) showNotice(withReason(text('restore.partly', { restored, failed })), 'warning');
      else showNotice(text('restore.done', { count: restored }), 'success');
    },
    [text],
  );

  const request = useCallback(
    async (files: RestoreDeletedRequest, before: Outcome) => {
      stopDeletedCopies(files.deletedFileIds);
      try {
        const { successCount, missingCount = 0, failedIds, conflicts, failure } = await mutateAsync(files);
        for (let file = 0; file < successCount; file++) analytics.logTrackRestore();
        // `successCount` includes the tracks without files: 5 successes with 2 missing make 3
        // restored and 2 missing. The first failure is kept as the reason.
        const after = {
          restored: before.restored + successCount - missingCount,
          missing: before.missing + missingCount,
          failed: before.failed + failedIds.length,
          failure: before.failure ?? failure,
        };
        if (conflicts.length > 0) setWalk({ ...after, conflicts, current: 0, toOverwrite: [] });
        else report(after);
      } catch (error) {
        const message = explainFailure(error as Error, text);
        showNotice(text('restore.failed', { count: files.deletedFileIds.length, message }), 'error');
      }
    },
    [mutateAsync, report, text],
  );
  const restore = useCallback((ids: number[]) => request({ deletedFileIds: ids }, NOTHING_YET), [request]);

  /** Whoever leaves the last conflict alone still hears of the files that came back before. */
  function end(walked: ConflictWalk): void {
    setWalk(undefined);
    // With all counts at zero `report` would show an error, though the user has merely declined.
    if (walked.restored + walked.missing + walked.failed > 0) report(walked);
  }

  function decide(walked: ConflictWalk): void {
    // Works on the walk it is handed, not on the state, so the id that `overwrite` has just
    // appended already counts at the last conflict.
    const { current, conflicts, toOverwrite: ids } = walked;
    if (current + 1 < conflicts.length) {
      setWalk({ ...walked, current: current + 1 });
    } else if (ids.length === 0) {
      end(walked);
    } else {
      setWalk(undefined);
      // For the ids 4 and 9 the map holds `true` under both, which permits overwriting for exactly
      // these files.
      void request({ deletedFileIds: ids, overwriteMap: Object.fromEntries(ids.map((id) => [id, true])) }, walked);
    }
  }

  // Undefined without a walk, and then there is no question to show.
  const conflict = walk?.conflicts[walk.current];
  const question = conflict && {
    conflict,
    current: walk.current,
    total: walk.conflicts.length,
    overwrite: () => decide({ ...walk, toOverwrite: [...walk.toOverwrite, conflict.deletedFileId] }),
    skip: () => decide(walk),
    cancel: () => end(walk),
  };
  return { isRestoring: isPending, restore, question };
}

export type RestoreQuestion = NonNullable<ReturnType<typeof useRestore>['question']>;
