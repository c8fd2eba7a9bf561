const two = (value: number) => String(value).padStart(2, '0');

/** By the user's clock, as in "2025-03-07". */
export function localDate(moment: Date): string {
  return [moment.getFullYear(), two(moment.getMonth() + 1), two(moment.getDate())].join('-');
}

/** As in "09:04:05". */
export function localTime(moment: Date): string {
  return [moment.getHours(), moment.getMinutes(), moment.getSeconds()].map(two).join(':');
}
