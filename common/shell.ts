/** The desktop shell's own requests and events: the process, its window, links and the start-up's progress. */

export type StartupPhase =
  'setup-folders' | 'checking-updates' | 'reconciliation' | 'folder-scan' | 'dj-sync' | 'complete';

export interface StartupPhaseUpdate {
  phase: StartupPhase;
  stepNumber: number;
  totalSteps: number;
}

/** A `harbenlow://` link: its host and path as one text, its query as a record. */
export interface DeepLinkPayload {
  path: string;
  params: Record<string, string>;
}

export interface SignedInUser {
  appUserId?: string;
}

export interface SupportLogFile {
  filename: string;
  /** Base64. */
  data: string;
}

export interface ShellRequests {
  'app:version': () => string;
  'renderer:ready': (user?: SignedInUser) => { success: true };
  'ipc:crash-reporter:set-user': (user?: SignedInUser) => { success: true };
  'startup:setup-complete': () => void;
  'window:minimize': () => void;
  'window:maximize': () => void;
  'window:close': () => void;
  'window:isMaximized': () => boolean | undefined;
  /** Whether the user is to be asked before the window closes, by `window:close-asked`. Has to be said again after that. */
  'window:has-unsaved-work': (isThere: boolean) => void;
  /** Ends the application without another question. */
  'window:quit': () => void;
  'system:platform': () => string;
  'system:arch': () => string;
  'shell:openExternal': (url: string) => boolean;
  /** The log as a support ticket attaches it; empty when it cannot be read. */
  'support:getLogFiles': () => SupportLogFile[];
  'support:showNotification': () => void;
}

export interface ShellEvents {
  'startup:phase-update': StartupPhaseUpdate;
  'deep-link:received': DeepLinkPayload;
  /** The user clicked the notice that support has replied. */
  'support:navigate': undefined;
  'open-settings': undefined;
  navigate: string;
  /** By the application's end, or by the window's own button. */
  'window:close-asked': { isQuitting: boolean };
}
