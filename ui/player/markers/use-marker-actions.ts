import type { CuePointView, LoopView } from '../../../common/dj';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { beatLoopFromPlayhead, countBeats, type LoopBounds } from '../geometry/beats';
import { MIN_LOOP_MS } from '../geometry/loop-bounds';
import { getPlayheadMs, live, seekPlayer, useMediaPlayerStore } from '../media-player-store';
import { nextUnusedCueColor } from './marker-colors';
import { useMarkerFeedbackStore } from './marker-feedback-store';
import type { useDjCuePoints } from './use-dj-cue-points';

type Method = 'click' | 'key';
type DjMarkers = Pick<ReturnType<typeof useDjCuePoints>, 'cuePoints' | 'loops' | 'edits' | 'isSyncing'>;

/** Until the song can be played, every marker would be put at its beginning, in its file too. */
const hasPlayhead = () => useMediaPlayerStore.getState().duration > 0;

/** What the user can do with the markers of the track in the player, wherever it is asked for. */
export function useMarkerActions({ cuePoints, loops, edits, isSyncing }: DjMarkers, bpm: number | undefined) {
  const text = useText();
  const { emit } = useMarkerFeedbackStore.getState();

  const tellWhyNot = (error: Error) => showNotice(explainFailure(error, text), 'error');

  const addLoop = async (bounds: LoopBounds, source: 'quick' | 'manual', beats: number | undefined) => {
    if (!edits || isSyncing || !hasPlayhead()) return;
    const { media } = live;
    // The music would run out of the loop while it is being stored.
    media?.loop(bounds);
    const loop = await edits.addLoop(bounds).catch(tellWhyNot);
    if (!loop) {
      media?.loop(loops.find(({ isActive }) => isActive));
      return;
    }
    emit({ kind: 'create', markerType: 'loop', id: loop.id, index: loop.index });
    analytics.logPlayerLoopCreate(source, beats);
  };

  return {
    jumpToCue(cue: CuePointView, method: Method = 'click') {
      seekPlayer(cue.positionMs / 1000);
      emit({ kind: 'jump', markerType: 'cue', id: cue.id, index: cue.index });
      analytics.logPlayerCueTrigger(cue.index, method);
    },

    /** The import may replace the track's markers, so none is made while it runs. */
    async setCueAtPlayhead(index: number, method: Method): Promise<CuePointView | undefined> {
      if (!edits || isSyncing || !hasPlayhead()) return undefined;
      const color = nextUnusedCueColor(cuePoints);
      const cue = await edits.addCuePoint({ positionMs: getPlayheadMs(), color, index }).catch(tellWhyNot);
      if (!cue) return undefined;
      emit({ kind: 'create', markerType: 'cue', id: cue.id, index });
      analytics.logPlayerCueSet(index, method);
      return cue;
    },

    moveCueToPlayhead({ id, index }: CuePointView) {
      if (!hasPlayhead()) return;
      void edits?.updateCuePoint(id, { positionMs: getPlayheadMs() });
      emit({ kind: 'move', markerType: 'cue', id, index });
      analytics.logPlayerCueMove(index);
    },

    toggleLoop(loop: LoopView) {
      const isActive = !loop.isActive;
      void edits?.updateLoop(loop.id, { isActive });
      if (isActive) seekPlayer(loop.startMs / 1000);
      analytics.logPlayerLoopToggle(isActive);
    },

    /** While the music stands still, the moved edge is where it goes on. */
    previewLoopBounds(loop: LoopView, bounds: LoopBounds, edge: keyof LoopBounds) {
      void edits?.previewLoopBounds(loop.id, bounds);
      if (!useMediaPlayerStore.getState().isPlaying) seekPlayer(bounds[edge] / 1000);
    },

    /** An active loop takes the playhead with it. */
    resizeLoop(loop: LoopView, { startMs, endMs }: LoopBounds) {
      void edits?.updateLoop(loop.id, { startMs, endMs });
      const playhead = getPlayheadMs();
      if (loop.isActive && (playhead < startMs || playhead > endMs)) seekPlayer(startMs / 1000);
      analytics.logPlayerLoopEdit();
    },

    renameLoop(loop: LoopView, name: string) {
      if (name === (loop.name ?? '')) return;
      void edits?.updateLoop(loop.id, { name });
      analytics.logPlayerLoopEdit();
    },

    removeLoop(loop: LoopView) {
      void edits?.removeLoop(loop.id);
      analytics.logPlayerLoopDelete();
    },

    async addBeatLoop(beats: number) {
      const { duration } = useMediaPlayerStore.getState();
      const bounds = beatLoopFromPlayhead(getPlayheadMs(), beats, bpm, Math.round(duration * 1000));
      if (bounds) await addLoop(bounds, 'quick', beats);
      else showNotice(text('loop.no-room'), 'info');
    },

    /** The end may lie before the beginning. */
    async addManualLoop(inMs: number) {
      const outMs = getPlayheadMs();
      const bounds = { startMs: Math.min(inMs, outMs), endMs: Math.max(inMs, outMs) };
      if (bounds.endMs - bounds.startMs < MIN_LOOP_MS) showNotice(text('loop.too-short'), 'info');
      else await addLoop(bounds, 'manual', countBeats(bounds, bpm));
    },
  };
}

export type MarkerActions = ReturnType<typeof useMarkerActions>;
