import { askForPath, closeChooser } from './chooser';
import { MenuBar } from './menu-bar';
import { showMessage } from './message-box';
import type { DrawnMenuItem, PageNews } from './protocol';
import { findByShortcut, isForeignToDesktop, isMac } from './shortcuts';

// The shell's own script in the window's page. It runs apart from the page's scripts: they share the document only.

const TOP_EDGE = 2;
const REST_MS = 400;

let menu: DrawnMenuItem[] = [];
const tell = (news: PageNews) => tellShell(JSON.stringify(news));
const menuBar = new MenuBar((menuItem) => tell({ menuItem }));

globalThis.shellPage = {
  setMenu: (items) => {
    menu = items;
  },
  askForPath,
  closeChooser,
  showMessage,
  notify: (id, { title, body }) => {
    new Notification(title, { body }).onclick = () => tell({ notice: id });
  },
};

// Has the engine ask before it closes the window.
addEventListener('beforeunload', (event) => event.preventDefault());

addEventListener(
  'keydown',
  (event) => {
    altAlone = event.key === 'Alt' && !event.repeat;
    const item = findByShortcut(menu, event);
    if (item?.id === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    tell({ menuItem: item.id });
  },
  true,
);

// Last in line, so that the page may use any key for itself.
addEventListener('keydown', (event) => {
  if (isForeignToDesktop(event)) event.preventDefault();
});

let altAlone = false;
addEventListener('pointerdown', () => {
  altAlone = false;
});
addEventListener('keyup', (event) => {
  // On a Mac, this key alone means nothing.
  if (isMac || event.key !== 'Alt' || !altAlone || menu.length === 0) return;
  event.preventDefault();
  menuBar.toggle(menu);
});

// Macs have a chord for the menus, and show a hidden menu bar to whoever rests the pointer at the top.
if (isMac) {
  let resting: ReturnType<typeof setTimeout> | undefined;
  addEventListener('keydown', (event) => {
    if (event.ctrlKey && event.key === 'F2') menuBar.toggle(menu);
  });
  addEventListener('pointermove', ({ clientY, buttons }) => {
    clearTimeout(resting);
    if (clientY <= TOP_EDGE && buttons === 0) resting = setTimeout(() => menuBar.show(menu), REST_MS);
  });
  document.addEventListener('pointerleave', () => clearTimeout(resting));
}

for (const click of ['click', 'auxclick'] as const) {
  addEventListener(click, (event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link || event.defaultPrevented || !/^https?:$/.test(link.protocol) || link.origin === location.origin) return;
    event.preventDefault();
    tell({ link: link.href });
  });
}

// The browser's own context menu offers to save or to print the page; it stays where it helps with text.
addEventListener('contextmenu', (event) => {
  const target = event.target as HTMLElement;
  const isText =
    target.isContentEditable || target.matches?.('input, textarea') || getSelection()?.isCollapsed === false;
  if (!isText) event.preventDefault();
});
