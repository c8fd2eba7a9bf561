/*
 * Gives the cards their actions: hiding, unhiding, keeping one file and deleting one. Apart from
 * unhideAll, each action passes its request to changeClusters together with the change to the
 * list, and a failure loads the list again. Hiding and unhiding run through attempt, deletions
 * through the inner remove and deleteTracks. Requests about groups end in resolveEach, which
 * collects failures; resolveAll turns them into one error for callers that need all to succeed.
 */
import { useMemo } from 'react';
import type { ClusterTrack, DuplicateActionType, ResolveRequest } from '../../common/duplicates';
import { type Failure, failureOf } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { askMain } from '../kit/ask-main';
import { showAnswer, showNotice } from '../kit/notice';
import { type TrackDeletionOptions, useTrackDeletion } from '../library/tracks/use-track-deletion';
import { explainFailure } from '../locales/explain-failure';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { type DuplicateCard, findRemovals, listFiles } from './cards';
import {
  changeClusters,
  reloadAfterFailure,
  reloadClusters,
  reloadCounts,
  withoutGroups,
  withoutTracks,
} from './clusters';

export interface DuplicateActions {
  hide: (card: DuplicateCard) => Promise<void>;
  unhide: (card: DuplicateCard) => Promise<void>;
  unhideAll: (cards: DuplicateCard[]) => Promise<void>;
  /** Deletes the files of the card that were found to be like the kept one. */
  keep: (card: DuplicateCard, kept: ClusterTrack) => Promise<void>;
  remove: (card: DuplicateCard, file: ClusterTrack) => Promise<void>;
}

/** What the user can do with the cards. The list changes at once; a message tells how it went. */
export function useDuplicateActions() {
  const text = useText();
  const { deleteTracks, deletionDialog } = useTrackDeletion();

  // The actions stay the same object as long as text and deleteTracks do, so components that
  // depend on them need not be drawn again.
  const actions = useMemo((): DuplicateActions => {
    // Runs an action and reports its failure instead of passing it on, so the promise of hide and
    // unhide resolves either way. The counts are loaded again after success and failure alike.
    const attempt = async (failure: MessageKey, action: () => Promise<void>) => {
      try {
        await action();
      } catch (error) {
        console.error(`${text(failure)}:`, error);
        showNotice(`${text(failure)}: ${explainFailure(error as Error, text)}`, 'error');
        reloadAfterFailure();
      }
      reloadCounts();
    };
    /** Deletes files of a card, which leave it at once. */
    const remove = async (
      files: ClusterTrack[],
      copies: ClusterTrack[],
      failure: MessageKey,
      work: NonNullable<TrackDeletionOptions['work']> = (move) => move(),
    ) => {
      // The result is falsy when nothing was deleted, and callers must check it before they
      // announce success.
      const deletion = await deleteTracks(files.map(factsOf), {
        source: 'duplicates',
        question: false,
        copies: copies.map(factsOf),
        failure: `${text(failure)}:`,
        // The files leave the list while the work runs. By default the work is move, which
        // deleteTracks supplies; keep puts its own requests in its place and never calls move.
        work: (move) =>
          changeClusters(withoutTracks(files.map(({ trackId }) => trackId)), () => work(move)).catch((error) => {
            reloadAfterFailure();
            // Thrown on after the reload, so that deleteTracks learns of the failure too.
            throw error;
          }),
      });
      reloadCounts();
      return deletion;
    };

    return {
      hide: ({ groupIds }) =>
        attempt('duplicates.hide-failed', async () => {
          // resolveAll throws if even one group fails, so the lines after it run only when all
          // were hidden.
          await changeClusters(withoutGroups(groupIds), () => resolveAll(requestsFor(groupIds, 'hide')));
          analytics.logDuplicatesResolved('hidden');
          showAnswer(text('duplicates.marked-hidden'));
        }),

      unhide: ({ groupIds }) =>
        attempt('duplicates.unhide-failed', async () => {
          await changeClusters(withoutGroups(groupIds), () => resolveAll(requestsFor(groupIds, 'unhide')));
          showAnswer(text('duplicates.marked-unhidden'));
        }),

      unhideAll: async (cards) => {
        // Cards may share a group. The Set sends each id once and keeps the counts below right.
        const groupIds = [...new Set(cards.flatMap((card) => card.groupIds))];
        // resolveEach rather than resolveAll, because part of the groups may succeed: with 12
        // groups and 2 errors the notice tells of 10 done and 2 failed. The list is loaded again
        // in either case.
        const errors = await resolveEach(requestsFor(groupIds, 'unhide'));
        reloadClusters();
        reloadCounts();
        const counts = { done: groupIds.length - errors.length, failed: errors.length };
        if (errors.length > 0) showNotice(text('duplicates.unhid-some', counts), 'error');
        else showAnswer(text('duplicates.unhid-all', counts));
      },

      keep: async (card, kept) => {
        // Looked up by path. Each removal pairs a file to delete with the request that resolves it
        // against the kept one.
        const removals = findRemovals(card).get(kept.path) ?? [];
        const files = removals.map(({ file }) => file);
        const deletion = await remove(files, [kept], 'duplicates.keep-failed', () =>
          resolveAll(removals.map(({ request }) => request)),
        );
        // No deletion, no message and nothing for the analytics.
        if (!deletion) return;
        analytics.logDuplicatesResolved('keep_track_1');
        const message = deletion.wereInCrates ? 'duplicates.kept-moved' : 'duplicates.kept';
        showAnswer(text(message, { count: files.length }));
      },

      remove: async (card, file) => {
        // The card's other files are handed over as the copies that remain.
        const others = listFiles(card).filter(({ path }) => path !== file.path);
        const deletion = await remove([file], others, 'duplicates.delete-failed');
        if (deletion) showAnswer(text('duplicates.deleted'));
      },
    };
  }, [text, deleteTracks]);
  return { actions, deletionDialog };
}

const requestsFor = (groupIds: number[], action: DuplicateActionType): ResolveRequest[] =>
  groupIds.map((groupId) => ({ groupId, action }));

async function resolveAll(requests: ResolveRequest[]): Promise<void> {
  const errors = await resolveEach(requests);
  // Keyed by the error, so that forty groups failing for the same reason give one reason in the
  // message, not forty.
  const different = new Map(errors.map((failure) => [failure.error, failure]));
  if (errors.length > 0) throw new Refusal('several', { reasons: [...different.values()] });
}

/** A card of a hundred files has thousands of pairs to hide, and the way to the main process takes the longest. */
const REQUESTS_AT_A_TIME = 50;

/** What fails does not keep the others from being resolved. */
async function resolveEach(requests: ResolveRequest[]): Promise<Failure[]> {
  const errors: Failure[] = [];
  // One iterator shared by all loops below. Each takes the next request from it, so none is sent
  // twice. An array in its place would make each loop send all of them.
  const waiting = requests.values();
  const resolveWaiting = async () => {
    for (const request of waiting) {
      try {
        const answer = await askMain('duplicates:group-resolve', request);
        // A refusal comes as an answer and a broken call as an exception; both end up in the same
        // list, and the loop goes on. The list follows the order in which requests fail, not the
        // order in which they were given.
        if (!answer.success) errors.push(failureOf(answer));
      } catch (error) {
        errors.push(failureOf(error));
      }
    }
  };
  // At most 50 requests are under way at once. With 120, fifty start and each loop fetches another
  // when its own is answered; with 3, the other 47 loops end at once.
  await Promise.all(Array.from({ length: REQUESTS_AT_A_TIME }, resolveWaiting));
  return errors;
}

function factsOf({ trackId, path, metadata }: ClusterTrack) {
  // Missing titles and artists become empty strings. The named fields come after the spread, so
  // they win over metadata members of the same name.
  const { title = '', artist = '', ...facts } = metadata;
  return { ...facts, title, artist, id: trackId, filePath: path };
}
