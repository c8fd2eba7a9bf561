import { useMemo } from 'react';
import type { ClusterTrack, DuplicateActionType, ResolveRequest } from '../../common/duplicates';
import { modifyCrates } from '../dj/crates/modify-crates';
import { askMain } from '../kit/ask-main';
import { showAnswer, showNotice } from '../kit/notice';
import { tracksChanged } from '../library/tracks-changed';
import { explainFailure } from '../locales/explain-failure';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { useMediaPlayerStore } from '../player/media-player-store';
import { analytics } from '../services/analytics';
import { type DuplicateCard, findRemovals, listFiles } from './cards';
import {
  changeClusters,
  reloadAfterFailure,
  reloadClusters,
  reloadCounts,
  withoutFiles,
  withoutGroups,
} from './clusters';
import { type CrateDecision, useCrateQuestion } from './use-crate-question';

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
  const { askAboutCrates, crateQuestion } = useCrateQuestion();

  const actions = useMemo((): DuplicateActions => {
    const attempt = async (failure: MessageKey, action: () => Promise<void>) => {
      try {
        await action();
      } catch (error) {
        console.error(`${text(failure)}:`, error);
        showNotice(`${text(failure)}: ${explainFailure((error as Error).message, text)}`, 'error');
        reloadAfterFailure();
      }
      reloadCounts();
    };
    /** The deletion goes on when a crate stays as it is: the DJ program will show the file as missing. */
    const changeCrates = async (decisions: CrateDecision[]) => {
      const errors = new Set<string>();
      for (const { trackId, modifications } of decisions) {
        await modifyCrates(trackId, modifications).catch(({ message }) => errors.add(message));
      }
      if (errors.size > 0)
        showNotice(`${text('duplicates.crates-failed')} ${explainFailure([...errors].join('\n'), text)}`, 'error');
    };

    return {
      hide: ({ groupIds }) =>
        attempt('duplicates.hide-failed', async () => {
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
        const groupIds = [...new Set(cards.flatMap((card) => card.groupIds))];
        const errors = await resolveEach(requestsFor(groupIds, 'unhide'));
        reloadClusters();
        reloadCounts();
        const counts = { done: groupIds.length - errors.length, failed: errors.length };
        if (errors.length > 0) showNotice(text('duplicates.unhid-some', counts), 'error');
        else showAnswer(text('duplicates.unhid-all', counts));
      },

      keep: (card, kept) =>
        attempt('duplicates.keep-failed', async () => {
          const removals = findRemovals(card).get(kept.path) ?? [];
          const files = removals.map(({ file }) => file);
          const decisions = await askAboutCrates(files, [kept]);
          if (!decisions) return;
          await changeClusters(withoutFiles(files), async () => {
            await changeCrates(decisions);
            stopPlaying(files);
            await resolveAll(removals.map(({ request }) => request));
          });
          analytics.logDuplicatesResolved('keep_track_1');
          const message = decisions.length > 0 ? 'duplicates.kept-moved' : 'duplicates.kept';
          showAnswer(text(message, { count: files.length }));
          await tracksChanged({ removedIds: files.map(({ trackId }) => trackId) });
        }),

      remove: (card, file) =>
        attempt('duplicates.delete-failed', async () => {
          const others = listFiles(card).filter(({ path }) => path !== file.path);
          const decisions = await askAboutCrates([file], others);
          if (!decisions) return;
          await changeClusters(withoutFiles([file]), async () => {
            await changeCrates(decisions);
            stopPlaying([file]);
            const answer = await askMain('track:soft-delete', { trackId: file.trackId, deletionSource: 'duplicates' });
            if (!answer.success) throw new Error(answer.error);
          });
          analytics.logTrackDelete('duplicates');
          showAnswer(text('duplicates.deleted'));
          await tracksChanged({ removedIds: [file.trackId] });
        }),
    };
  }, [text, askAboutCrates]);
  return { actions, crateQuestion };
}

const requestsFor = (groupIds: number[], action: DuplicateActionType): ResolveRequest[] =>
  groupIds.map((groupId) => ({ groupId, action }));

async function resolveAll(requests: ResolveRequest[]): Promise<void> {
  const errors = await resolveEach(requests);
  if (errors.length > 0) throw new Error([...new Set(errors)].join('\n'));
}

/** A card of a hundred files has thousands of pairs to hide, and the way to the main process takes the longest. */
const REQUESTS_AT_A_TIME = 50;

/** What fails does not keep the others from being resolved. */
async function resolveEach(requests: ResolveRequest[]): Promise<string[]> {
  const errors: string[] = [];
  const waiting = requests.values();
  const resolveWaiting = async () => {
    for (const request of waiting) {
      try {
        const answer = await askMain('duplicates:group-resolve', request);
        if (!answer.success) errors.push(answer.error);
      } catch (error) {
        errors.push((error as Error).message);
      }
    }
  };
  await Promise.all(Array.from({ length: REQUESTS_AT_A_TIME }, resolveWaiting));
  return errors;
}

/** Some systems do not let go of a file that is being played. */
function stopPlaying(files: ClusterTrack[]): void {
  const { currentTrack, cleanup } = useMediaPlayerStore.getState();
  if (files.some(({ trackId }) => trackId === currentTrack?.dbTrackId)) cleanup();
}
