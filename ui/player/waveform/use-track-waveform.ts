/*
 * Gets the waveform of a library track, first from the store of the main process and otherwise by
 * an analysis there, whose result is then saved. React Query holds the result by track id and
 * never counts it as stale. Its signal runs through the whole path, so a query that is dropped
 * also cancels a running analysis.
 */
import { skipToken, useQuery } from '@tanstack/react-query';
import type { TribandWaveform } from '../../../common/audio';
import { askMain } from '../../kit/ask-main';
import type { PlayerTrack } from '../media-player-store';

/**
 * Ten minutes, counted from when no component uses the waveform any more.
 */
const KEPT_MS = 10 * 60_000;

interface LibraryFile {
  trackId: number;
  filePath: string;
  bpm?: number;
}

/**
 * A class of its own, so that the hook can tell this failure from others with instanceof and
 * report it as isTooBig.
 */
class SongTooBigError extends Error {}

/** The waveform that the library keeps of a track. A track that has none is analysed, as long as it is in the player. */
export function useTrackWaveform({ dbTrackId: trackId, filePath, bpm }: PlayerTrack) {
  const {
    data: waveform,
    error,
    isLoading,
  } = useQuery({
    queryKey: ['waveform', trackId],
    queryFn:
      trackId !== undefined && filePath ? ({ signal }) => findWaveform({ trackId, filePath, bpm }, signal) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: KEPT_MS,
  });
  return { waveform, isTooBig: error instanceof SongTooBigError, isAnalyzing: isLoading };
}

async function findWaveform(file: LibraryFile, signal: AbortSignal): Promise<TribandWaveform> {
  const stored = await askMain('track:getWaveform', { trackId: file.trackId });
  return stored ?? analyzeTrack(file, signal);
}

async function analyzeTrack({ trackId, filePath, bpm }: LibraryFile, signal: AbortSignal): Promise<TribandWaveform> {
  // The track may have changed while the library was asked. A listener added to a signal that has
  // already aborted never fires, so the analysis would start and not be cancelled.
  signal.throwIfAborted();
  const jobId = crypto.randomUUID();
  signal.addEventListener('abort', () => void askMain('audio-engine:analyze-cancel', { jobId }));
  const answer = await askMain('audio-engine:analyze', {
    jobId,
    filePath,
    analysisTypes: ['triband-waveform'],
    options: bpm ? { bpm } : {},
    priority: 'high',
  });
  const { tribandWaveform } = answer.results;
  if (!answer.success || !tribandWaveform) {
    const error = answer.success ? 'No waveform' : answer.error;
    if (!signal.aborted) console.error('Waveform analysis failed', { trackId, filePath, error });
    throw !answer.success && answer.isTooBig ? new SongTooBigError(error) : new Error(error);
  }
  // Not awaited, so the waveform shows without waiting for the save; saveWaveform catches its own
  // errors, so no rejection is left unhandled.
  void saveWaveform(trackId, tribandWaveform);
  return tribandWaveform;
}

/** A waveform that could not be kept is shown all the same, and made again next time. */
async function saveWaveform(trackId: number, waveformData: TribandWaveform): Promise<void> {
  try {
    const { success } = await askMain('track:saveWaveform', { trackId, waveformData });
    if (!success) throw new Error('The library did not keep it');
  } catch (error) {
    console.error('Failed to save triband waveform for track', trackId, error);
  }
}
