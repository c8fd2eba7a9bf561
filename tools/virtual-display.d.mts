/**
 * Resolves to the display's name, or to undefined when none opened.
 */
export function openVirtualDisplay(): Promise<string | undefined>;
