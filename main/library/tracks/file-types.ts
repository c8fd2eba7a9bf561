import { extname } from 'node:path';

/** The endings of files that the library takes. */
const VALID_EXTENSIONS = [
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
/** The endings of files whose tags are written. */
const WRITABLE_EXTENSIONS = [
  ...['aac', 'aiff', 'aif', 'alac', 'ape', 'flac', 'm4a', 'mp3', 'mpc', 'ogg', 'wav', 'wma'],
  ...['avi', 'flv', 'm4v', 'mkv', 'mov', 'mp4', 'mpg', 'mpeg', 'webm', 'wmv'],
];
/** What the user has changed in the tags of these files is in the library alone. */
export const EXTENSIONS_WITHOUT_TAGS = VALID_EXTENSIONS.filter((name) => !WRITABLE_EXTENSIONS.includes(name));
const VIDEO_EXTENSIONS = ['mp4', 'm4v', 'mov', 'vob'];

const extensionOf = (path: string) => extname(path).slice(1).toLowerCase();

export const isLibraryFile = (path: string) => VALID_EXTENSIONS.includes(extensionOf(path));
/** Whether edits of a track's tags go on into its file. Those of other files stay in the library. */
export const isSupported = (path: string) => WRITABLE_EXTENSIONS.includes(extensionOf(path));
export const isVideoFile = (path: string) => VIDEO_EXTENSIONS.includes(extensionOf(path));
