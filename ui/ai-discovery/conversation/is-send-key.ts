import type { KeyboardEvent } from 'react';

/** Enter alone begins a new line. */
export const isSendKey = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean => key === 'Enter' && (ctrlKey || metaKey);
