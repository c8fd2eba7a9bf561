/** Builds the whole application into a folder. */
export function buildAll(folder?: string, options?: { isDevelopment?: boolean }): Promise<void>;
/** Builds it only when a source or a setting has changed since. */
export function buildIfChanged(folder?: string): Promise<void>;
