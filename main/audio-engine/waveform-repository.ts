import { TRIBAND_WAVEFORM_VERSION, type TribandWaveform } from '../../common/audio';
import type { DataSource } from '../database/data-source';
import { logger } from '../logger';
import { decodeBufferToTriband, encodeTribandToBuffer } from './waveform-blob';

interface StoredWaveform {
  waveformData: Buffer;
  /** As the file's tags have it now. */
  duration: number | null;
}

/** Decoders and tags differ by less about the length of a file. */
const SAME_LENGTH_SECONDS = 2;

/** The waveforms that the library keeps with its tracks. */
export class WaveformRepository {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** In seconds, as the tags of a file have it. */
  getDuration(filePath: string): number | undefined {
    const [row] = this.#db.query<{ duration: number | null }>(
      "SELECT tags ->> 'duration' AS duration FROM tracks WHERE filePath = ?",
      [filePath],
    );
    return row?.duration ?? undefined;
  }

  /** None when the track's file has become a shorter or longer one since. */
  getWaveform(trackId: number): TribandWaveform | null {
    const [row] = this.#db.query<StoredWaveform>(
      `SELECT waveformData, tags ->> 'duration' AS duration FROM tracks
       WHERE id = ? AND waveformVersion = ? AND length(waveformData) > 0`,
      [trackId, TRIBAND_WAVEFORM_VERSION],
    );
    if (!row) return null;
    const waveform = decodeBufferToTriband(row.waveformData, TRIBAND_WAVEFORM_VERSION);
    if (!waveform) {
      logger.warn(`Invalid waveform data for track ${trackId}: ${row.waveformData.length} bytes`);
      return null;
    }
    const isOfThisFile = !row.duration || Math.abs(waveform.duration - row.duration) < SAME_LENGTH_SECONDS;
    return isOfThisFile ? waveform : null;
  }

  /** False when there is no such track. */
  saveWaveform(trackId: number, waveform: TribandWaveform): boolean {
    const { changes } = this.#db.run('UPDATE tracks SET waveformData = ?, waveformVersion = ? WHERE id = ?', [
      encodeTribandToBuffer(waveform),
      TRIBAND_WAVEFORM_VERSION,
      trackId,
    ]);
    return changes > 0;
  }
}
