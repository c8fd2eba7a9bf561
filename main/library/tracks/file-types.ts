import { extname } from 'node:path';

/** The endings of files that the library takes. */
export const VALID_EXTENSIONS = [
  'mp3',
  'mp4',
  'm4a',
  'flac',
  'wav',
  'wma',
  'aac',
  'ape',
  'mp2',
  'm4v',
  'ogg',
  'cdg',
  'm4p',
  'aiff',
  'aif',
  'mov',
  'vob',
];
/** Nobody writes the tags of these files: what the user has changed in them is in the library alone. */
export const EXTENSIONS_WITHOUT_TAGS = ['mp2', 'm4p', 'cdg', 'vob'];
const VIDEO_EXTENSIONS = ['mp4', 'm4v', 'mov', 'vob'];

const extensionOf = (path: string) => extname(path).slice(1).toLowerCase();

export const isLibraryFile = (path: string) => VALID_EXTENSIONS.includes(extensionOf(path));
export const isVideoFile = (path: string) => VIDEO_EXTENSIONS.includes(extensionOf(path));
