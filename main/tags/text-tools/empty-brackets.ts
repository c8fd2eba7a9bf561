/** Takes out brackets that hold nothing, also those in others, and the gaps that they leave. */
export function cleanEmptyBrackets(text: string): string {
  const cleaned = text.replace(/\(\s*\)|\[\s*\]|\{\s*\}|<\s*>/g, '');
  return cleaned === text ? text.replace(/\s{2,}/g, ' ').trim() : cleanEmptyBrackets(cleaned);
}
