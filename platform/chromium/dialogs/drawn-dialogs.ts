/*
 * Shows choosers, message boxes and errors inside the window's own page, through calls to its
 * PageWorld. Both choosers turn their options into a request and leave the dialogue to one loop,
 * which reads the folders on this side, sends them to the page and acts on what comes back. What
 * differs between them is the check that a confirmed path must pass. A failing page call ends a
 * chooser or a message box as if the user had cancelled, whereas an error is shown again.
 */
import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Wording } from '../../../common/shell-texts';
import type { FolderDialog, MessageBox, SaveDialog, ShellWindow } from '../../desktop-shell';
import type { ChooserAct, ChooserRequest } from '../page/protocol';
import type { PageWorld } from '../page-world';
import { isFolder, listFolder } from './folder-listing';

export interface DrawingWindow extends ShellWindow {
  readonly world: PageWorld;
}

/** Says what is wrong with a path that the user confirmed, or nothing. */
type Check = (path: string) => Promise<Wording | undefined>;

export async function drawFolderChooser(page: PageWorld, dialog: FolderDialog): Promise<string[] | undefined> {
  const folder = dialog.defaultPath && (await isFolder(dialog.defaultPath)) ? dialog.defaultPath : homedir();
  const request: ChooserRequest = {
    title: dialog.title ?? { key: dialog.multiple ? 'select-folders' : 'select-folder' },
    buttonLabel: dialog.buttonLabel ?? { key: 'select' },
    kind: dialog.multiple ? 'folders' : 'folder',
    text: dialog.multiple ? '' : folder,
  };
  return choosePaths(page, request, folder, async (path): Promise<Wording | undefined> => {
    return (await isFolder(path)) ? undefined : { key: 'no-such-folder', values: { path } };
  });
}

export async function drawSaveChooser(page: PageWorld, dialog: SaveDialog): Promise<string | undefined> {
  const wanted = dialog.defaultPath ?? '';
  // A bare name such as "notes.txt" lands in the home folder, and the chooser then opens there.
  const path = isAbsolute(wanted) ? wanted : join(homedir(), wanted);
  const request: ChooserRequest = {
    title: dialog.title ?? { key: 'save-as' },
    buttonLabel: dialog.buttonLabel ?? { key: 'save' },
    kind: 'file',
    text: path,
  };
  // Holds the last path that drew the warning about an existing file. Confirming the same path
  // again passes and so means overwriting; after a warning about another file, the first one is
  // warned of anew.
  let warnedOf = '';
  const paths = await choosePaths(page, request, dirname(path), async (file): Promise<Wording | undefined> => {
    if (!(await isFolder(dirname(file)))) return { key: 'no-such-folder', values: { path: dirname(file) } };
    if (file === warnedOf || !existsSync(file)) return undefined;
    warnedOf = file;
    return { key: 'file-exists', values: { button: request.buttonLabel } };
  });
  return paths?.[0];
}

export async function drawMessage(page: PageWorld, box: MessageBox): Promise<number> {
  const buttons = box.buttons ?? ['OK'];
  // Without a cancel button given, the last one counts: of three buttons that is index 2. The same
  // index is returned when the page goes away before an answer.
  const cancelButton = box.cancelButton ?? buttons.length - 1;
  const message = { ...box, buttons, defaultButton: box.defaultButton ?? 0, cancelButton };
  return page.call('showMessage', message).catch(() => cancelButton);
}

/** Shows an error until the user has read it: a page that takes the place of another one shows it anew. */
export async function drawError(window: DrawingWindow, title: string, message: string): Promise<void> {
  const isClosed = new Promise<true>((resolve) => window.once('closed', () => resolve(true)));
  const box = { type: 'error' as const, title, message, buttons: ['OK'], defaultButton: 0, cancelButton: 0 };
  // Never rejects: a failed call becomes false after 100 ms, which keeps the loop below from
  // spinning. The window's world is read anew on each try, so the next call reaches the page that
  // is there by then.
  const isAnswered = () =>
    window.world.call('showMessage', box).then(
      () => true,
      () => pause(100, false),
    );
  while (!window.isDestroyed && !(await Promise.race([isClosed, isAnswered()])));
}

/** Follows the user through the folders until there is a choice. A page that goes away counts as giving up. */
async function choosePaths(
  page: PageWorld,
  request: ChooserRequest,
  folder: string,
  check: Check,
): Promise<string[] | undefined> {
  let shown = folder;
  let complaint: Wording | undefined;
  for (;;) {
    const next = await page.call('askForPath', request, await listFolder(shown), complaint).catch(giveUp);
    // A complaint goes with one request only, or it would still stand after the user has moved to
    // another folder.
    complaint = undefined;
    if (next.act === 'open') shown = next.path;
    if (next.act === 'create') {
      const path = join(next.parent, next.name);
      complaint = await createFolder(path);
      if (!complaint) shown = path;
    }
    if (next.act === 'confirm') complaint = await findFault(next.paths, check);
    // A confirmed choice with a complaint goes round again, with the same folder shown and the
    // complaint passed to the page.
    if (next.act === 'cancel' || (next.act === 'confirm' && !complaint)) {
      await page.call('closeChooser').catch(giveUp);
      return next.act === 'confirm' ? next.paths : undefined;
    }
  }
}

async function findFault(paths: string[], check: Check): Promise<Wording | undefined> {
  if (paths.length === 0) return { key: 'no-path' };
  for (const path of paths) {
    // The first fault ends the search. A relative path never reaches the check, which would
    // resolve it against the working directory of this process.
    const fault = isAbsolute(path) ? await check(path) : ({ key: 'part-of-path', values: { path } } as const);
    if (fault) return fault;
  }
  return undefined;
}

async function createFolder(path: string): Promise<Wording | undefined> {
  // Not recursive, so a name that is already taken is reported as an error instead of passing
  // silently.
  return mkdir(path).then(
    () => undefined,
    (error: Error) => ({ key: 'folder-not-made', values: { reason: error.message } }),
  );
}

function giveUp(): ChooserAct {
  return { act: 'cancel' };
}
