export const IS_MAC = /mac/i.test(globalThis.navigator?.platform ?? '');

/** What stands on the key that, held with another one, gives commands: on a Mac a sign, elsewhere a word. */
export const COMMAND_KEY = IS_MAC ? '⌘' : 'Ctrl+';
