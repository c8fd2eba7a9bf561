/** Reads from the events service in the window's name. */
export function setupBrivoraHandlers(): void {}
