/*
 * Answers requests to read and to store a track's waveform. Input is checked before the repository
 * gets it; what fails is logged and answered with null for a read and `success: false` for a save.
 * A save checks the id first, then the bin count, then the bands against it.
 */
import { MAX_WAVEFORM_BINS, type TribandWaveform } from '../../common/audio';
import { logger } from '../logger';
import { handleWithAuth } from '../shell/requests';
import type { WaveformRepository } from './waveform-repository';

export function setupWaveformHandlers(waveforms: WaveformRepository): void {
  handleWithAuth(
    'track:getWaveform',
    (_request, { trackId }) => {
      if (isId(trackId)) return waveforms.getWaveform(trackId);
      logger.warn(`Invalid trackId for waveform get: ${trackId}`);
      return null;
    },
    { failure: 'Failed to get waveform:' },
  );
  handleWithAuth(
    'track:saveWaveform',
    (_request, { trackId, waveformData }) => {
      const fault = isId(trackId) ? faultOf(waveformData, trackId) : `Invalid trackId for waveform save: ${trackId}`;
      if (fault) logger.warn(fault);
      return { success: !fault && waveforms.saveWaveform(trackId, waveformData) };
    },
    { failure: 'Failed to save waveform:', failedAnswer: { success: false } },
  );
}

function isId(value: unknown): boolean {
  return Number.isInteger(value) && Number(value) > 0;
}

function faultOf(waveform: TribandWaveform | undefined, trackId: number): string | undefined {
  const { bins, low, mid, high } = waveform ?? {};
  // A missing waveform ends up here too, with `bins` undefined.
  if (!bins || !Number.isInteger(bins) || bins < 1 || bins > MAX_WAVEFORM_BINS) {
    return `Invalid waveform bins for track ${trackId}: ${bins}`;
  }
  // The encoder places each band at a multiple of `bins`: with 3 bins, a fourth low value would
  // land on the first middle one.
  if ([low, mid, high].every((band) => band?.length === bins)) return undefined;
  const lengths = `bins=${bins}, low=${low?.length}, mid=${mid?.length}, high=${high?.length}`;
  return `Waveform band array length mismatch for track ${trackId}: ${lengths}`;
}
