import { type DjExportTarget, EXPORT_TARGET_NAMES } from '../../../common/dj-export';
import type { Text } from '../../locales/use-text';

/** Programs have one name in all languages. */
export const targetName = (target: DjExportTarget, text: Text): string =>
  target === 'm3u' ? text('export.m3u-file') : EXPORT_TARGET_NAMES[target];
