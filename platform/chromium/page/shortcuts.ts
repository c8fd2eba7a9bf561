import type { DrawnMenuItem } from './protocol';

export const isMac = /mac/i.test(navigator.platform);

/** Chords that the engine may act on: editing, zoom, reloading, developer tools. Its others open browser windows. */
const ENGINE_KEYS = /^(Mod\+)?(Shift\+)?([acvxzyrwi+=_0-]|Insert|Delete|Home|End|Arrow\w+|Backspace|Enter|Tab)$/i;
/** On macOS these hide, minimise and end the application, and switch between its windows. */
const MAC_KEYS = /^[hmq`]$/i;
const ENGINE_FUNCTION_KEYS = ['F5', 'F11', 'F12'];

/** The menu item whose shortcut was pressed. */
export function findByShortcut(items: DrawnMenuItem[], event: KeyboardEvent): DrawnMenuItem | undefined {
  for (const item of items) {
    if (item.shortcut && !item.isNative && toChord(event) === normalise(item.shortcut)) return item;
    const inside = item.items && findByShortcut(item.items, event);
    if (inside) return inside;
  }
  return undefined;
}

/** True for what would open something of the browser's own, such as a new tab. */
export function isForeignToDesktop(event: KeyboardEvent): boolean {
  if (/^F\d+$/.test(event.key)) return !ENGINE_FUNCTION_KEYS.includes(event.key);
  if (event.metaKey && MAC_KEYS.test(event.key)) return false;
  return isCommand(event) && !ENGINE_KEYS.test(toChord(event));
}

/** On a Mac, the control key moves the cursor in texts and deletes there. */
const isCommand = ({ ctrlKey, metaKey }: KeyboardEvent) => metaKey || (ctrlKey && !isMac);

function toChord(event: KeyboardEvent): string {
  const { ctrlKey, altKey, shiftKey, key } = event;
  const modifiers = [isCommand(event) && 'Mod', ctrlKey && isMac && 'Control', altKey && 'Alt', shiftKey && 'Shift'];
  return [...modifiers.filter(Boolean), key.length === 1 ? key.toLowerCase() : key].join('+');
}

function normalise(shortcut: string): string {
  const parts = shortcut.replace(/Ctrl|Cmd|CmdOrCtrl/, 'Mod').split('+');
  return parts.map((part) => (part.length === 1 ? part.toLowerCase() : part)).join('+');
}
