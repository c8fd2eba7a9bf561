import type { Wording } from '../../../common/shell-texts';
/** What the shell and its script in the window's page tell each other. The page's own scripts see none of it. */

export interface DrawnMenuItem {
  /** Absent on a separating line. */
  label?: Wording;
  shortcut?: string;
  /** Names the item when it is chosen. */
  id?: number;
  /** The engine acts on the shortcut by itself. */
  isNative?: boolean;
  items?: DrawnMenuItem[];
}

export interface FolderEntry {
  name: string;
  path: string;
}

/** Where people keep their things: home, music, other volumes. */
export interface Place {
  name: Wording;
  path: string;
}

export interface FolderListing {
  path: string;
  parent?: string;
  folders: FolderEntry[];
  places: Place[];
}

export interface ChooserRequest {
  title: Wording;
  buttonLabel: Wording;
  /** One path, several, or the name of a file to write. */
  kind: 'folder' | 'folders' | 'file';
  /** What the text field holds at first. */
  text: string;
}

/** What the user did last in a chooser: looked into a folder, made one, confirmed the paths, or gave up. */
export type ChooserAct =
  | { act: 'open'; path: string }
  | { act: 'create'; parent: string; name: string }
  | { act: 'confirm'; paths: string[] }
  | { act: 'cancel' };

export interface DrawnMessage {
  type: 'info' | 'warning' | 'error' | 'question';
  title: Wording;
  message: Wording;
  detail?: string;
  buttons: string[];
  defaultButton: number;
  cancelButton: number;
}

/** What the main process calls in the page. */
export interface PageFunctions {
  setMenu(items: DrawnMenuItem[]): void;
  /** Opens the chooser, or goes on with it, and yields what the user does next. */
  askForPath(request: ChooserRequest, listing: FolderListing, complaint?: Wording): Promise<ChooserAct>;
  closeChooser(): void;
  showMessage(message: DrawnMessage): Promise<number>;
  notify(id: number, notice: { title: string; body: string }): void;
}

/** What the page tells by itself. */
export type PageNews = { menuItem: number } | { link: string } | { notice: number };

declare global {
  var shellPage: PageFunctions;
  /** Placed by the engine. */
  var tellShell: (news: string) => void;
}
