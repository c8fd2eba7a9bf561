import { skipToken, useQuery } from '@tanstack/react-query';
import { pageAddress } from '../../../bridge/page-address';
import { DEFAULT_WAVEFORM_BINS, TRIBAND_WAVEFORM_VERSION, type TribandWaveform } from '../../../common/audio';
import { BandMeter } from '../../../common/audio-bands';
import type { PlayerTrack } from '../media-player-store';

/** The addresses at which the shell passes on what record pools let hear of their songs. */
const PREVIEW_URL_PREFIXES = ['harbenlow://djcity-preview', 'harbenlow://djpool-preview'];
const FFT_SIZE = 2048;
const BINS_AT_A_TIME = 256;
/** A whole mix would fill the window's memory. */
const MAX_PREVIEW_BYTES = 30_000_000;

/** The waveform of a preview from elsewhere. The window makes it by itself, and nothing keeps it. */
export function usePreviewWaveform({ url, dbTrackId }: PlayerTrack): TribandWaveform | undefined {
  const { data } = useQuery({
    queryKey: ['preview-waveform', url],
    queryFn: isPreviewUrl(url) && dbTrackId === undefined ? ({ signal }) => readPreview(url, signal) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
  });
  return data ?? undefined;
}

function isPreviewUrl(url: string): boolean {
  return PREVIEW_URL_PREFIXES.some((prefix) => url.startsWith(prefix));
}

async function readPreview(url: string, signal: AbortSignal): Promise<TribandWaveform | null> {
  try {
    const answer = await fetch(pageAddress(url), { signal });
    if (!answer.ok) throw new Error(`The preview was answered with ${answer.status}`);
    if (Number(answer.headers.get('Content-Length')) > MAX_PREVIEW_BYTES) return null;
    const audio = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(await answer.arrayBuffer());
    return await computeTribandFromAudioBuffer(audio, signal);
  } catch (error) {
    if (!signal.aborted) console.warn('🌊 [WAVEFORM] Remote triband (from decoded buffer) failed:', error);
    throw error;
  }
}

/** Lets the window draw and play on between its parts. */
async function computeTribandFromAudioBuffer(audio: AudioBuffer, signal: AbortSignal): Promise<TribandWaveform> {
  const { duration, sampleRate } = audio;
  const bins = DEFAULT_WAVEFORM_BINS;
  const meter = new BandMeter(audio.getChannelData(0), sampleRate, { bins, fftSize: FFT_SIZE });
  for (let bin = 0; bin < bins; bin++) {
    if (bin > 0 && bin % BINS_AT_A_TIME === 0) {
      await new Promise((resolve) => setTimeout(resolve));
      signal.throwIfAborted();
    }
    meter.measure(bin);
  }
  return { ...meter.bands, bins, duration, sampleRate, version: TRIBAND_WAVEFORM_VERSION };
}
