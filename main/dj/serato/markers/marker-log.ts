/** Where lines about unreadable tags go. A thread has no log of its own and passes them on. */
export interface MarkerLog {
  debug(message: string, ...details: unknown[]): void;
  warn(message: string, ...details: unknown[]): void;
}
