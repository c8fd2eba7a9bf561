/**
 * One feature of the main process: an object that builds, wires and stops its own services. `ServiceManager` holds one
 * line for it; its requests are registered and its work is stopped through these few members.
 */
export interface Feature {
  /** As the log calls it: "Duplicates". */
  readonly name: string;
  /** Registers who answers the window's requests. The page is not there yet. */
  setupHandlers(): void;
  /** Ends what runs in the background. The application quits once this is done. */
  stop?(): void | Promise<void>;
}
