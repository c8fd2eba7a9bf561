import { type DjExportTarget, EXPORT_TARGET_NAMES } from '../../../common/dj-export';
import type { useText } from '../../locales/use-text';

/** Programs have one name in all languages. */
export const targetName = (target: DjExportTarget, text: ReturnType<typeof useText>): string =>
  target === 'm3u' ? text('export.m3u-file') : EXPORT_TARGET_NAMES[target];
