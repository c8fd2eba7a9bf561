import { existsSync } from 'node:fs';
import { wordsOf } from '../../../common/shell-texts';
import type { FolderDialog, MessageBox, SaveDialog, ShellDialogs, ShellWindow } from '../../desktop-shell';
import type { PageWorld } from '../page-world';
import { type DrawingWindow, drawError, drawFolderChooser, drawMessage, drawSaveChooser } from './drawn-dialogs';
import { tellWithoutWindow } from './error-window';
import { type DialogCall, type DialogTool, findDialogTool, runDialogTool } from './system-dialogs';

interface DialogSurroundings {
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
    const paths = await this.#ask((tool) => tool.chooseFolders?.(inEnglish(dialog)));
    if (!paths) return drawFolderChooser(this.#page(parent), dialog);
    return paths.length > 0 ? paths : undefined;
  }

  async chooseSavePath(dialog: SaveDialog, parent?: ShellWindow): Promise<string | undefined> {
    const paths = await this.#ask((tool) => tool.chooseSavePath(inEnglish(dialog)));
    const path = paths ? paths[0] : await drawSaveChooser(this.#page(parent), dialog);
    return path && withExtension(path, dialog);
  }

  async showMessage(box: MessageBox, parent?: ShellWindow): Promise<number> {
    const buttons = box.buttons ?? ['OK'];
    const words = { title: wordsOf(box.title), message: wordsOf(box.message), buttons };
    const pressed = await this.#ask((tool) => tool.showMessage?.({ ...box, ...words }));
    if (!pressed) return drawMessage(this.#page(parent), box);
    const index = buttons.indexOf(pressed[0] ?? '');
    return index === -1 ? (box.cancelButton ?? buttons.length - 1) : index;
  }

  async showError(title: string, message: string): Promise<void> {
    console.error(`${title}: ${message}`);
    if (this.#surroundings.isOutOfSight) return;
    if (await this.#ask((tool) => tool.showError(title, message))) return;
    const window = this.#surroundings.findWindow();
    await (window ? drawError(window, title, message) : tellWithoutWindow(title, message));
  }

  /** What the system's own dialog yields. Nothing where there is none, or where it could not be shown. */
  async #ask(call: (tool: DialogTool) => DialogCall | undefined): Promise<string[] | undefined> {
    const tool = this.#tool;
    const wanted = tool && call(tool);
    if (!tool || !wanted) return undefined;
    try {
      return await runDialogTool(tool, wanted);
    } catch (error) {
      console.warn(`${tool.program} could not show a dialog, so it is drawn in the window:`, error);
      return undefined;
    }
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

/**
 * A name typed without an ending gets that of the kind of file that is saved. The user was not asked about a file that
 * has the whole name already, so that one stays.
 */
function withExtension(path: string, { filters = [] }: SaveDialog): string {
  const extension = filters[0]?.extensions[0];
  const name = path.split(/[\\/]/).at(-1) ?? '';
  if (!extension || extension === '*' || name.includes('.')) return path;
  let free = `${path}.${extension}`;
  for (let number = 2; existsSync(free); number++) free = `${path} (${number}).${extension}`;
  return free;
}
