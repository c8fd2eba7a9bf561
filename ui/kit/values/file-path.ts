/** A backslash separates folders on Windows only; elsewhere it may stand in a name. */
function lastSeparator(path: string): number {
  const isWindowsPath = /^([a-z]:|\\\\)/i.test(path);
  return Math.max(path.lastIndexOf('/'), isWindowsPath ? path.lastIndexOf('\\') : -1);
}

export function getDirectory(path: string): string {
  return path.slice(0, Math.max(lastSeparator(path), 0)) || '-';
}

export function fileNameFromPath(path: string): string {
  return path.slice(lastSeparator(path) + 1);
}
