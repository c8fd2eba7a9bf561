import { camelotKeyColor, toCamelotKey } from '../../../common/camelot';
import { readableColor } from './readable-color';

/** The colour of a key that is written out. */
export function keyTextColor(key: string): string {
  return readableColor(camelotKeyColor(toCamelotKey(key)));
}
