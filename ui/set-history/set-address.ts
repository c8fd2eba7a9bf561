/**
 * Encodes the id so that a slash in it stays within the one path segment.
 */
export const setAddress = (setId: string) => `/music/set-history/set/${encodeURIComponent(setId)}`;
