/*
 * Turns what the user does to one row into `changed` and `removed` messages for whoever keeps the
 * list. A chosen color is also sent to the main process from here; a rescan and a deletion arrive
 * already done and are only passed on, with a notice for the rescan.
 */
import { useQueryClient } from '@tanstack/react-query';
import { type Dispatch, useMemo } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { DELETED_FILES_KEY } from '../deleted-tracks/use-deleted-files';
import type { TracksChange } from './use-tracks';

/** What happens to single tracks in the table, carried into the list. */
export function useTableActions(change: Dispatch<TracksChange>) {
  const text = useText();
  const queries = useQueryClient();

  // The same object is handed out until one of the three dependencies changes, so rows that get
  // these callbacks see stable props.
  return useMemo(() => {
    const show = (track: SerializedTrack) => change({ type: 'changed', track });

    return {
      /** Shown at once, and taken back when it could not be stored. */
      async onColorChosen(track: SerializedTrack, color: string | undefined) {
        show({ ...track, tags: { ...track.tags, color } });
        const isStored = await storeColor(track.id, color);
        // `track` is the row from before the choice, so sending it again brings the old color
        // back.
        if (!isStored) show(track);
      },
      onRescannedTrack(track: SerializedTrack) {
        show(track);
        showNotice(text('rescan-tags.done'), 'success');
      },
      onRescanError: () => showNotice(text('rescan-tags.failed'), 'error'),
      onDeleteTrack(trackId: number) {
        change({ type: 'removed', trackId });
        void queries.invalidateQueries({ queryKey: [DELETED_FILES_KEY] });
      },
    };
  }, [change, queries, text]);
}

async function storeColor(trackId: number, color: string | undefined): Promise<boolean> {
  try {
    // No color travels as null. Without a bridge the result is undefined, which counts as not
    // stored.
    return Boolean(await globalThis.RendererBridge?.ipc.invoke('track:setColor', trackId, color ?? null));
  } catch (error) {
    console.error('Failed to update track color:', error);
    return false;
  }
}
