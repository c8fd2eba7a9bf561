/** The window's texts have one list of keys, in which those of the reasons begin with "reason.". */
export function toReasonMessages<Key extends string>(reasons: Record<Key, string>): Record<`reason.${Key}`, string> {
  const messages = Object.entries<string>(reasons).map(([key, text]) => [`reason.${key}`, text]);
  return Object.fromEntries(messages) as Record<`reason.${Key}`, string>;
}
