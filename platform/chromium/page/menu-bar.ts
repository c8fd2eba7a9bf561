/*
 * Draws the menus as a popover that is built anew from the items at each opening and removed at
 * closing. Script only moves the focus; the style sheet shows whichever list has the focus within
 * it. A choice closes the strip and then hands the item's id to the callback from the constructor.
 */
import { COLOURS, element, takePageFont } from './elements';
import type { DrawnMenuItem } from './protocol';
import { say } from './say';

/** The application's menus in a strip over the page, gone after a choice, Escape or a click elsewhere. */
export class MenuBar {
  /**
   * Set exactly while the strip is open; toggle and show go by it.
   */
  #bar: HTMLElement | undefined;
  /** Gets the focus back after a choice, so that Copy and Paste act there. */
  #focused: Element | null = null;
  readonly #choose: (id: number) => void;

  constructor(choose: (id: number) => void) {
    this.#choose = choose;
  }

  toggle(items: DrawnMenuItem[]): void {
    if (this.#bar) this.close();
    else this.#open(items);
  }

  /**
   * Unlike toggle, leaves an open strip as it is.
   */
  show(items: DrawnMenuItem[]): void {
    if (!this.#bar && items.length > 0) this.#open(items);
  }

  /**
   * An arrow function, so that the same reference can be added and removed as a listener. The
   * field is cleared first: a second call finds no bar and leaves the focus alone.
   */
  close = (): void => {
    const bar = this.#bar;
    this.#bar = undefined;
    bar?.remove();
    if (bar && this.#focused instanceof HTMLElement) this.#focused.focus();
    removeEventListener('blur', this.close);
  };

  #open(items: DrawnMenuItem[]): void {
    // Has to be read before the strip takes the focus below.
    this.#focused = document.activeElement;
    const menus = items.map((item) => this.#drawMenu(item));
    this.#bar = element(
      'div',
      { className: 'shell-menu', role: 'menubar', popover: 'auto' },
      element('style', { textContent: STYLE }),
      ...menus,
    );
    // Escape and a click elsewhere make the browser hide the popover, which is noticed here.
    // Opening fires the same event with another state.
    this.#bar.addEventListener('toggle', (event) => {
      if ((event as ToggleEvent).newState === 'closed') this.close();
    });
    this.#bar.addEventListener('keydown', (event) => this.#move(event));
    addEventListener('blur', this.close);
    takePageFont(this.#bar);
    document.documentElement.append(this.#bar);
    this.#bar.showPopover();
    // Focusing the first title also unfolds its list, through :focus-within.
    menus[0]?.querySelector('button')?.focus();
  }

  #drawMenu({ label = '', items = [] }: DrawnMenuItem): HTMLElement {
    const title = element('button', { type: 'button', role: 'menuitem', ariaHasPopup: 'menu' }, say(label));
    const menu = element('div', { className: 'menu' }, title, this.#drawItems(items));
    // Moving the focus folds up the menu that had it and unfolds this one.
    menu.addEventListener('pointerenter', () => title.focus());
    return menu;
  }

  #drawItems(items: DrawnMenuItem[]): HTMLElement {
    return element('div', { className: 'items', role: 'menu' }, ...items.map((item) => this.#drawItem(item)));
  }

  /**
   * An item without a label becomes a line, one with items a nested menu through #drawItems, and
   * the rest a button that can be chosen. An id of 0 counts, as only undefined is left out.
   */
  #drawItem({ label, shortcut, id, items }: DrawnMenuItem): HTMLElement {
    if (label === undefined) return element('hr');
    const hint = element('span', { className: 'hint' }, items ? '▸' : (shortcut ?? ''));
    const item = element('button', { type: 'button', role: 'menuitem' }, element('span', {}, say(label)), hint);
    if (items) return element('div', { className: 'menu' }, item, this.#drawItems(items));
    item.addEventListener('click', () => {
      // Closing comes first, so that the focus is back in the page when the choice takes effect.
      this.close();
      if (id !== undefined) this.#choose(id);
    });
    return item;
  }

  /** Arrow keys walk through the menus as everywhere. */
  #move(event: KeyboardEvent): void {
    const here = document.activeElement;
    const menu = here?.closest('.menu');
    const step = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }[event.key];
    if (!here || !menu || !step) return;
    event.preventDefault();
    event.stopPropagation();
    const isVertical = event.key === 'ArrowDown' || event.key === 'ArrowUp';
    const top = here.closest('.shell-menu > .menu');
    // Up and down walk the visible buttons of one top menu, its title and unfolded submenus
    // included; offsetParent is null for hidden ones. Left and right walk the titles.
    const row = isVertical
      ? [...(top?.querySelectorAll<HTMLElement>('button') ?? [])].filter((button) => button.offsetParent)
      : [...(this.#bar?.querySelectorAll<HTMLElement>(':scope > .menu > button') ?? [])];
    const from = row.indexOf((isVertical ? here : top?.querySelector('button')) as HTMLElement);
    // Wraps at both ends. With three titles, right from 2 gives 3 % 3 = 0, and left from 0 gives
    // -1, which at() takes as the last.
    row.at((from + step) % row.length)?.focus();
  }
}

/**
 * Overflow is visible because a popover would otherwise clip the lists that hang below it. The
 * -5px of a nested list offsets its 4px padding and 1px border, which lines its first item up with
 * its parent.
 */
const STYLE = `
  .shell-menu {
    ${COLOURS}
    position: fixed;
    inset: 0 0 auto;
    width: 100%;
    margin: 0;
    padding: 2px 6px;
    border: 0;
    border-bottom: 1px solid var(--line);
    overflow: visible;
    user-select: none;
  }
  .shell-menu:popover-open { display: flex; }
  .shell-menu * { box-sizing: border-box; font: inherit; font-size: 13px; color: inherit; }
  .shell-menu .menu { position: relative; }
  .shell-menu button {
    display: flex;
    justify-content: space-between;
    gap: 32px;
    width: 100%;
    padding: 4px 10px;
    border: 0;
    border-radius: 4px;
    background: transparent;
    white-space: nowrap;
    outline: none;
  }
  .shell-menu .menu:focus-within > button, .shell-menu button:hover, .shell-menu button:focus { background: var(--hover); }
  .shell-menu .items {
    display: none;
    position: absolute;
    top: 100%;
    left: 0;
    min-width: 200px;
    padding: 4px;
    border: 1px solid var(--line);
    border-radius: 6px;
    background: var(--paper);
    box-shadow: 0 8px 24px rgb(0 0 0 / 35%);
  }
  .shell-menu .items .items { top: -5px; left: 100%; }
  .shell-menu .menu:focus-within > .items, .shell-menu .items .menu:hover > .items { display: block; }
  .shell-menu hr { margin: 4px 8px; border: 0; border-top: 1px solid var(--line); }
  .shell-menu .hint { color: var(--faint); }
`;
