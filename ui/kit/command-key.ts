/** What stands on the key that, held with another one, gives commands: on a Mac a sign, elsewhere a word. */
export const COMMAND_KEY = /mac/i.test(globalThis.navigator?.platform ?? '') ? '⌘' : 'Ctrl+';
