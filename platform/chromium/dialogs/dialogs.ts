import { wordsOf } from '../../../common/shell-texts';
import type { FolderDialog, MessageBox, SaveDialog, ShellDialogs, ShellWindow } from '../../desktop-shell';
import type { PageWorld } from '../page-world';
import { type DrawingWindow, drawError, drawFolderChooser, drawMessage, drawSaveChooser } from './drawn-dialogs';
import { tellWithoutWindow } from './error-window';
import { findDialogTool, runDialogTool } from './system-dialogs';

export interface DialogSurroundings {
  /** Has the dialogs drawn in the window even where the system has its own, so that a script can answer them. */
  alwaysDrawn: boolean;
  /** No window is meant to be seen in this run, so nobody would answer. */
  isOutOfSight: boolean;
  /** Where a dialog can be drawn: in the given window or, without one, in any that is open. */
  findWindow(window?: ShellWindow): DrawingWindow | undefined;
}

/** The system's own dialogs where a tool shows them, else dialogs drawn in the window. */
export class ChromiumDialogs implements ShellDialogs {
  readonly #tool;
  readonly #surroundings: DialogSurroundings;

  constructor(surroundings: DialogSurroundings) {
    this.#surroundings = surroundings;
    this.#tool = surroundings.alwaysDrawn ? undefined : findDialogTool();
  }

  async chooseFolders(dialog: FolderDialog, parent?: ShellWindow): Promise<string[] | undefined> {
    if (!this.#tool) return drawFolderChooser(this.#page(parent), dialog);
    const paths = await runDialogTool(this.#tool, this.#tool.chooseFolders(inEnglish(dialog)));
    return paths.length > 0 ? paths : undefined;
  }

  async chooseSavePath(dialog: SaveDialog, parent?: ShellWindow): Promise<string | undefined> {
    const path = this.#tool
      ? (await runDialogTool(this.#tool, this.#tool.chooseSavePath(inEnglish(dialog))))[0]
      : await drawSaveChooser(this.#page(parent), dialog);
    return path && withExtension(path, dialog);
  }

  async showMessage(box: MessageBox, parent?: ShellWindow): Promise<number> {
    if (!this.#tool?.showMessage) return drawMessage(this.#page(parent), box);
    const buttons = box.buttons ?? ['OK'];
    const [pressed = ''] = await runDialogTool(
      this.#tool,
      this.#tool.showMessage({ ...box, title: wordsOf(box.title), message: wordsOf(box.message), buttons }),
    );
    const index = buttons.indexOf(pressed);
    return index === -1 ? (box.cancelButton ?? buttons.length - 1) : index;
  }

  async showError(title: string, message: string): Promise<void> {
    console.error(`${title}: ${message}`);
    if (this.#surroundings.isOutOfSight) return;
    if (this.#tool && (await runDialogTool(this.#tool, this.#tool.showError(title, message)).catch(() => undefined))) {
      return;
    }
    const window = this.#surroundings.findWindow();
    await (window ? drawError(window, title, message) : tellWithoutWindow(title, message));
  }

  #page(window: ShellWindow | undefined): PageWorld {
    const drawing = this.#surroundings.findWindow(window);
    if (!drawing) throw new Error('No window is open that could show a dialog.');
    return drawing.world;
  }
}

/** The system's dialogs know nothing of the window's language. */
const inEnglish = <Dialog extends FolderDialog | SaveDialog>({ title, ...dialog }: Dialog) => ({
  ...dialog,
  title: title && wordsOf(title),
});

/** A name typed without an ending gets that of the kind of file that is saved. */
function withExtension(path: string, { filters = [] }: SaveDialog): string {
  const extension = filters[0]?.extensions[0];
  const name = path.split(/[\\/]/).at(-1) ?? '';
  return extension && extension !== '*' && !name.includes('.') ? `${path}.${extension}` : path;
}
