/*
 * Connects the requests of the window to the wishlist, to the schedule of its searches and to the
 * check against the library. The searching itself happens on the other side: the window asks what
 * is due, reports each outcome with record-result, and asks for a desktop notice when something
 * was found. The handlers keep no state between requests; what lasts is in the collaborators.
 */
import type { FoundNotice } from '../../common/wishlist';
import { desktopShell } from '../../platform/desktop-shell';
import { inBackground } from '../in-background';
import { logger } from '../logger';
import { bringMainWindowForward, sendToMainWindow } from '../shell/main-window';
import { handleWithAuth } from '../shell/requests';
import type { WishlistLibraryCheck } from './library-check';
import { type DjPoolWishlistSearchRepository, toScheduleRow } from './search-schedule';
import type { WishlistRepository } from './wishlist-repository';

interface Collaborators {
  wishlist: WishlistRepository;
  schedule: DjPoolWishlistSearchRepository;
  libraryCheck: WishlistLibraryCheck;
}

const OUTCOMES = ['found', 'partial', 'empty', 'transient'];

export function setupWishlistHandlers({ wishlist, schedule, libraryCheck }: Collaborators): void {
  handleWithAuth('wishlist:getAll', () => wishlist.getAll(), { failure: '[WISHLIST] Error getting wishlist items:' });
  handleWithAuth('wishlist:getCount', () => wishlist.getCount(), { failure: '[WISHLIST] Error getting count:' });
  handleWithAuth(
    'wishlist:add',
    async (_request, items) => {
      const { added, skipped } = await wishlist.addItems(items);
      logger.info(`[WISHLIST] Added ${added} items, skipped ${skipped} duplicates`);
      return { added, skipped };
    },
    { failure: '[WISHLIST] Error adding items:' },
  );
  handleWithAuth(
    'wishlist:remove',
    async (_request, ids) => {
      const removed = await wishlist.removeByIds(ids);
      logger.info(`[WISHLIST] Removed ${removed} items`);
      return { removed };
    },
    { failure: '[WISHLIST] Error removing items:' },
  );
  handleWithAuth('wishlist:updateNotes', (_request, id, notes) => wishlist.updateNotes(id, notes), {
    failure: '[WISHLIST] Error updating notes:',
  });
  handleWithAuth('wishlist:checkLibrary', (_request, items) => libraryCheck.check(items), {
    failure: '[WISHLIST] Error checking library:',
  });

  handleWithAuth('dj:pools:wishlist:due', () => {
    // Must run before getDue: an item added since the last time has no row in the schedule yet.
    // Its new row is due at once, so it is already part of this answer.
    schedule.reconcile();
    const items = new Map(wishlist.getAll().map((item) => [item.id, item]));
    return schedule.getDue().flatMap(({ wishlistItemId, attemptCount }) => {
      const item = items.get(wishlistItemId);
      // The schedule holds only ids, so artist and title come from the wishlist. A row without an
      // item is left out, as flatMap drops the empty array.
      return item ? { wishlistItemId, artist: item.artist, title: item.title, attemptCount } : [];
    });
  });
  handleWithAuth('dj:pools:wishlist:record-result', (_request, result) => {
    // An outcome outside the list has to stop here, since nextStep would count it as an empty
    // search and lengthen the rest of the item. A missing payload fails the first test, so its
    // outcome is never read.
    if (!Number.isInteger(result?.wishlistItemId) || !OUTCOMES.includes(result.outcome))
      throw new Error('Invalid wishlist record-result payload');
    return toScheduleRow(schedule.recordResult(result));
  });
  handleWithAuth('dj:pools:wishlist:schedule-get-all', () => schedule.getAll().map(toScheduleRow));
  handleWithAuth('dj:pools:wishlist:mark-due', (_request, { itemIds } = {}) => {
    // Leaving itemIds out is allowed and restarts all items. An empty array does the same, so a
    // caller with nothing selected must not send the request.
    if (itemIds !== undefined && !(Array.isArray(itemIds) && itemIds.every(Number.isInteger)))
      throw new Error('Invalid mark-due payload: itemIds must be an integer array');
    return schedule.markDueForResearch(itemIds);
  });
  handleWithAuth('dj:pools:wishlist:notify-found', (_request, notice) => {
    if (!Number.isInteger(notice?.wishlistItemId)) throw new Error('Invalid notify-found payload');
    announce(notice);
  });
}

/** The user may be in another program. A click on the notice leads to the wishlist. */
function announce({ artist, title, poolDisplayName, partial }: FoundNotice): void {
  const song = `"${title}" by ${artist}`;
  desktopShell().desktop.notify({
    title: partial ? 'Possible match in a DJ pool' : 'Track found in a DJ pool',
    body: partial
      ? `${song} may be on ${poolDisplayName} — double-check the match.`
      : `${song} is available on ${poolDisplayName}.`,
    onClick: () =>
      inBackground('showing the wishlist', async () => {
        // Awaited so that the window is asked to navigate only after it has been brought forward.
        await bringMainWindowForward();
        sendToMainWindow('dj:pools:wishlist:navigate');
      }),
  });
}
