import { camelotKeyColor, toCamelotKey } from '../../common/camelot';

/** The colour of a key that is written out. On a light page it is darkened until it can be read. */
export function keyTextColor(key: string): string {
  const color = camelotKeyColor(toCamelotKey(key));
  return `light-dark(color-mix(in oklab, ${color} 65%, black), ${color})`;
}
