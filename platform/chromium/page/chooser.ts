/*
 * Draws a dialog in which the user picks a folder, several folders or a file's path, and reports
 * what they do as one act at a time. Opening a folder, creating one, confirming and cancelling
 * each settle the promise that `askForPath` gave. The caller carries the act out and asks again,
 * with the next listing or with a complaint. One `Chooser` lives through these rounds and keeps
 * the entered text until `closeChooser` removes it.
 */
import type { Wording } from '../../../common/shell-texts';
import { element, openDialog } from './elements';
import type { ChooserAct, ChooserRequest, FolderListing, Place } from './protocol';
import { say } from './say';

let chooser: Chooser | undefined;

export function askForPath(
  request: ChooserRequest,
  listing: FolderListing,
  complaint: Wording = '',
): Promise<ChooserAct> {
  // While a chooser stands, the request of a later call is ignored. Another kind of choice needs
  // `closeChooser` first.
  chooser ??= new Chooser(request);
  return chooser.ask(listing, complaint);
}

export function closeChooser(): void {
  chooser?.dialog.remove();
  chooser = undefined;
}

/** Lets the user type paths or pick them from the folders of this computer. */
class Chooser {
  readonly dialog: HTMLDialogElement;
  readonly #path: HTMLInputElement | HTMLTextAreaElement;
  readonly #places = element('ul', { className: 'places' });
  readonly #folders = element('ul', { className: 'folders', role: 'listbox', ariaLabel: say({ key: 'folders' }) });
  readonly #here = element('span', { className: 'here' });
  readonly #up = button({ key: 'up' }, () => this.#listing?.parent && this.#open(this.#listing.parent));
  readonly #complaint = element('p', { role: 'alert' });
  #listing: FolderListing | undefined;
  /**
   * Replaced by each `ask`. A second act in the same round resolves a promise that is settled
   * already and has no effect.
   */
  #answer: (act: ChooserAct) => void = () => undefined;
  readonly #request: ChooserRequest;

  constructor(request: ChooserRequest) {
    this.#request = request;
    const giveUp = () => this.#answer({ act: 'cancel' });
    const several = request.kind === 'folders';
    // Several folders are entered one to a line.
    this.#path = several ? element('textarea', { rows: 3 }) : element('input', { type: 'text' });
    this.#path.value = request.text;
    this.#path.spellcheck = false;
    const confirm = button(request.buttonLabel, () => this.#confirm());
    confirm.className = 'main';
    const label = element('label', { className: 'field' }, element('span', {}, say({ key: 'path' })), this.#path);
    this.dialog = openDialog(
      say(request.title),
      giveUp,
      label,
      element(
        'div',
        { className: 'row' },
        this.#up,
        this.#here,
        button({ key: 'new-folder' }, () => this.#nameNewFolder()),
      ),
      element('div', { className: 'browser' }, this.#places, this.#folders),
      this.#complaint,
      element('div', { className: 'row end' }, button({ key: 'cancel' }, giveUp), confirm),
    );
    this.#path.addEventListener('keydown', (event) => {
      // In the field for several folders, Enter has to start a new line.
      if ((event as KeyboardEvent).key === 'Enter' && !several) this.#confirm();
    });
    // Covers typing only. Setting the value from code fires no input event, so `#show` and `#pick`
    // call `#mark` themselves.
    this.#path.addEventListener('input', () => this.#mark());
    this.#path.focus();
    this.#path.select();
  }

  ask(listing: FolderListing, complaint: Wording): Promise<ChooserAct> {
    this.#complaint.textContent = say(complaint);
    // What was entered stays with what is wrong about it.
    if (!complaint) this.#show(listing);
    return new Promise((resolve) => {
      this.#answer = resolve;
    });
  }

  #show(listing: FolderListing): void {
    // Whoever opens a folder, or makes one, means it.
    if (this.#listing && this.#request.kind === 'folder') this.#path.value = listing.path;
    if (this.#listing && this.#request.kind === 'file') this.#moveFileTo(listing.path);
    // Must come after the two checks above. They recognise the first listing by this field being
    // unset, and then leave the text from the request alone.
    this.#listing = listing;
    // The left-to-right mark keeps a leading slash at the left even where the surrounding text
    // runs from right to left.
    this.#here.textContent = `\u200e${listing.path}`;
    this.#here.title = listing.path;
    this.#up.disabled = !listing.parent;
    // `#confirm` falls back on this placeholder. A file has none, as an open folder is no answer
    // to a question for a file.
    if (this.#request.kind !== 'file') this.#path.placeholder = listing.path;
    this.#places.replaceChildren(...listing.places.map((place) => this.#row(place, () => this.#open(place.path))));
    this.#folders.replaceChildren(...listing.folders.map((folder) => this.#row(folder, () => this.#pick(folder.path))));
    this.#folders.scrollTop = 0;
    this.#mark();
  }

  #row({ name, path }: Place, onClick: () => void): HTMLLIElement {
    const row = element('li', { role: 'option', tabIndex: 0, title: path }, say(name));
    row.dataset.path = path;
    row.addEventListener('click', onClick);
    // Two clicks arrive before the double click. Where several folders may be chosen, they add the
    // path and take it back, so opening a folder leaves the choice as it was.
    row.addEventListener('dblclick', () => this.#open(path));
    row.addEventListener('keydown', ({ key }) => {
      if (key === 'Enter') this.#open(path);
      if (key === ' ') onClick();
      if (key === 'ArrowDown') (row.nextElementSibling as HTMLElement | null)?.focus();
      if (key === 'ArrowUp') (row.previousElementSibling as HTMLElement | null)?.focus();
    });
    return row;
  }

  #open(path: string): void {
    this.#answer({ act: 'open', path });
  }

  /** A click chooses a folder, or takes it back where several may be chosen. A file keeps its name. */
  #pick(path: string): void {
    const paths = this.#paths();
    // A shorter list means that the path was chosen already, so it is taken out. With `/a` and
    // `/b` entered, picking `/a` leaves `/b`, and picking `/c` gives all three.
    const others = paths.filter((other) => other !== path);
    if (this.#request.kind === 'file') this.#moveFileTo(path);
    else if (this.#request.kind === 'folder') this.#path.value = path;
    else this.#path.value = (others.length < paths.length ? others : [...paths, path]).join('\n');
    this.#mark();
  }

  /**
   * Puts the entered file name behind another folder: `/home/song.mp3` moved to `/music` becomes
   * `/music/song.mp3`. A root such as `/` or `C:\` ends with its separator and gets no second one.
   * From an empty field comes the folder with a separator at its end.
   */
  #moveFileTo(folder: string): void {
    const separator = folder.includes('\\') ? '\\' : '/';
    const name = this.#path.value.split(/[\\/]/).at(-1) ?? '';
    this.#path.value = folder.endsWith(separator) ? folder + name : folder + separator + name;
  }

  #mark(): void {
    // Compares the exact text of the paths. The row for a new folder's name has no path and counts
    // as empty text, which `#paths` never returns, so it is not marked.
    const chosen = new Set(this.#paths());
    for (const row of this.#folders.children)
      row.ariaSelected = String(chosen.has((row as HTMLElement).dataset.path ?? ''));
  }

  #nameNewFolder(): void {
    const name = element('input', {
      type: 'text',
      ariaLabel: say({ key: 'new-folder-name' }),
      placeholder: say({ key: 'new-folder' }),
    });
    const row = element('li', {}, name);
    name.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' && name.value.trim()) {
        // The row stays for now. The next listing replaces it with the other rows, while a
        // complaint leaves it there with the name still in it.
        this.#answer({ act: 'create', parent: this.#listing?.path ?? '', name: name.value.trim() });
      }
      if (event.key !== 'Escape') return;
      // It would give up the whole choice.
      event.preventDefault();
      // Moving the focus away fires `blur`, which removes the row.
      this.#path.focus();
    });
    name.addEventListener('blur', () => row.remove());
    this.#folders.prepend(row);
    // An element can take the focus only once it is in the document, so this follows the
    // insertion.
    name.focus();
  }

  /** Without a choice, the folder that is open counts as chosen. The empty field shows it. */
  #confirm(): void {
    const paths = this.#paths();
    const open = this.#path.placeholder ? [this.#path.placeholder] : [];
    this.#answer({ act: 'confirm', paths: paths.length > 0 ? paths : open });
  }

  /** Windows copies a path with quotes around it. */
  #paths(): string[] {
    // A line `"C:\Music"` gives `C:\Music` without the quotes, and blank lines are dropped. An
    // empty field therefore gives an empty list.
    return this.#path.value
      .split('\n')
      .map((line) => line.trim().replace(/^"(.*)"$/, '$1'))
      .filter(Boolean);
  }
}

function button(label: Wording, onClick: () => void): HTMLButtonElement {
  // The type keeps the button from submitting a form that it might stand in, as a button does by
  // default.
  const made = element('button', { type: 'button' }, say(label));
  made.addEventListener('click', onClick);
  return made;
}
