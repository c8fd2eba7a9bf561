/** Builds the whole application into a folder. */
export function buildAll(folder?: string, options?: { isDevelopment?: boolean }): Promise<void>;
