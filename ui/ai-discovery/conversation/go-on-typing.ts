import type { FocusEvent } from 'react';

/** A box that is focused by itself has its cursor before the words that stand there already. */
export function goOnTyping({ target }: FocusEvent<HTMLInputElement | HTMLTextAreaElement>): void {
  target.setSelectionRange(target.value.length, target.value.length);
}
