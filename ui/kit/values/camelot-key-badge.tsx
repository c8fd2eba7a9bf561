import { toCamelotKey } from '../../../common/camelot';
import { keyTextColor } from './key-text-color';

/** A key as DJs compare it, in the colour of its number. */
export function CamelotKeyBadge({ value }: { value: string | null | undefined }) {
  if (!value) return <span className="dimmed">—</span>;
  return <strong style={{ color: keyTextColor(value) }}>{toCamelotKey(value) || value}</strong>;
}
