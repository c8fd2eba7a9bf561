/*
 * Holds what the update card shows, and changes it through a single reducer. Events of the main
 * process and clicks of the user both go through `tellUpdateCard`, which applies the reducer to
 * the store. The two request functions tell the card first and ask the main process afterwards, so
 * the card reacts at once; a rejected request comes back as a 'failed' event.
 */
import { create } from 'zustand';
import { type Failure, failureOf } from '../../common/failures';
import type { UpdateDownloadProgress, UpdateReleaseInfo } from '../../common/updates';
import { askMain } from '../kit/ask-main';
import { showNotice } from '../kit/notice';
import type { Text } from '../locales/use-text';

interface UpdateCard {
  isVisible: boolean;
  status: 'idle' | 'checking' | 'up-to-date';
  /** Grows with each check that found nothing, so that each shows its answer for its full time. */
  upToDateCount: number;
  /**
   * No event clears it: a new check, a failure or hiding the card leaves the known release in
   * place.
   */
  release: UpdateReleaseInfo | null;
  progress: UpdateDownloadProgress | null;
  isDownloading: boolean;
  isDownloaded: boolean;
  failure: Failure | null;
}

export type UpdateCardEvent =
  | { type: 'checking' | 'up-to-date' | 'download' | 'hide' }
  | { type: 'available' | 'downloaded'; release: UpdateReleaseInfo }
  | { type: 'progress'; progress: UpdateDownloadProgress }
  | { type: 'failed'; failure: Failure };

export const INITIAL_UPDATE_CARD: UpdateCard = {
  isVisible: false,
  status: 'idle',
  upToDateCount: 0,
  release: null,
  progress: null,
  isDownloading: false,
  isDownloaded: false,
  failure: null,
};

/** A check shows the card; a download that was started elsewhere only changes what it will show. */
export function reduceUpdateCard(card: UpdateCard, event: UpdateCardEvent): UpdateCard {
  switch (event.type) {
    case 'checking':
      return { ...card, isVisible: true, status: 'checking', failure: null };
    case 'available':
      return { ...card, isVisible: true, status: 'idle', failure: null, release: event.release };
    case 'up-to-date':
      return { ...card, isVisible: true, status: 'up-to-date', upToDateCount: card.upToDateCount + 1 };
    case 'download':
      return { ...card, isDownloading: true, failure: null };
    case 'progress':
      // Sets `isDownloading` itself, since progress can arrive without a 'download' event before
      // it. Visibility is left alone.
      return { ...card, isDownloading: true, progress: event.progress };
    case 'downloaded':
      return { ...card, isDownloading: false, isDownloaded: true, progress: null, release: event.release };
    case 'failed':
      // Going back to 'idle' matters: while the status is 'checking', `checkForUpdates` returns at
      // once and no new try could begin.
      return { ...card, status: 'idle', isDownloading: false, failure: event.failure };
    case 'hide':
      return { ...card, isVisible: false, status: 'idle' };
  }
}

export const useUpdateCard = create<UpdateCard>(() => INITIAL_UPDATE_CARD);

export function tellUpdateCard(event: UpdateCardEvent): void {
  useUpdateCard.setState((card) => reduceUpdateCard(card, event));
}

/** What comes of it arrives as events. */
export async function checkForUpdates(text: Text): Promise<void> {
  // A second call during a running check is dropped, so only one request is under way from here.
  if (useUpdateCard.getState().status === 'checking') return;
  tellUpdateCard({ type: 'checking' });
  const release = await orTellWhy(askMain('check-for-updates'), text('update.check-failed'));
  // Three answers are possible. A release needs nothing more here, undefined means that the
  // failure has already been told, and only null goes on to hide the card and show the notice.
  if (release !== null) return;
  tellUpdateCard({ type: 'hide' });
  showNotice(text('update.no-feed'), 'info');
}

export async function downloadUpdate(text: Text): Promise<void> {
  tellUpdateCard({ type: 'download' });
  // Success is not handled here: `isDownloading` stays true until a 'downloaded' or 'failed' event
  // arrives.
  await orTellWhy(askMain('download-update'), text('update.download-failed'));
}

/** A refusal without a reason is told in the given words. */
async function orTellWhy<Answer>(request: Promise<Answer>, refusal: string): Promise<Answer | undefined> {
  try {
    return await request;
  } catch (error) {
    // An error with an empty message would leave the user without a reason, so the given words
    // take its place.
    tellUpdateCard({ type: 'failed', failure: (error as Error).message ? failureOf(error) : { error: refusal } });
    return undefined;
  }
}
