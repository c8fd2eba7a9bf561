/** Minutes, seconds and hundredths, as "1:01.23". */
export function formatCueTime(ms: number): string {
  // Rounding to hundredths comes first, so 59,996 ms carries over to "1:00.00" and never shows 60
  // seconds.
  const hundredths = Math.round(ms / 10);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const seconds = Math.floor(hundredths / 100);
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}.${twoDigits(hundredths % 100)}`;
}
