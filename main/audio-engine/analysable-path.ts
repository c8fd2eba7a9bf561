import { extname } from 'node:path';
import { openablePath } from '../library/tracks/openable-path';
import { logger } from '../logger';

const ANALYSIS_AUDIO_EXTENSIONS = ['.mp3', '.mp4', '.m4a', '.flac', '.wav', '.wma', '.aac', '.ogg', '.aiff', '.aif'];

/** Whether a path that the window names may be read and analysed. */
export function validateAudioFilePath(path: string): boolean {
  if (!openablePath(path)) return false;
  if (ANALYSIS_AUDIO_EXTENSIONS.includes(extname(path).toLowerCase())) return true;
  logger.warn(`Blocked access to non-audio file: ${path}`);
  return false;
}
