/**
 * The window's texts have one list of keys, in which those of the reasons begin with "reason.". An apostrophe would begin
 * something else in them; two are one.
 */
export function toReasonMessages<Key extends string>(reasons: Record<Key, string>): Record<`reason.${Key}`, string> {
  const messages = Object.entries<string>(reasons).map(([key, text]) => [`reason.${key}`, text.replaceAll("'", "''")]);
  return Object.fromEntries(messages) as Record<`reason.${Key}`, string>;
}
