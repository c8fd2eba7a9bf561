const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value?.constructor === Object;

/**
 * A state as it was stored, perhaps by an earlier version, with the defaults of what it lacks. A value of another kind
 * than its default counts as lacking.
 */
export function withDefaults<State extends object>(defaults: State, stored: unknown): State {
  if (!isRecord(stored)) return defaults;
  const parts = Object.entries(defaults).map(([name, usual]) => {
    const value = stored[name];
    if (isRecord(usual)) return [name, withDefaults(usual, value)];
    const isUsable = usual === null || (typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual));
    return [name, value !== undefined && isUsable ? value : usual];
  });
  return { ...stored, ...Object.fromEntries(parts) };
}
