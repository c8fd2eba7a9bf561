import Link from '@mui/material/Link';
import type { ReactNode } from 'react';
import { openExternalUrl } from '../kit/open-external-url';

const LINK = /\[([^\]]+)\]\((https?:\/\/[^)]*)\)/;

/** A text whose links are written as "[label](https://…)". They open in the user's browser. */
export function renderMarkdownLinks(text: string): ReactNode[] {
  // Plain text, label, address, plain text …
  const pieces = text.split(LINK);
  return pieces.map((piece, place) => {
    if (place % 3 === 0) return piece;
    if (place % 3 === 2) return null;
    return (
      <Link
        key={pieces.slice(0, place).join()}
        component="button"
        type="button"
        onClick={() => openExternalUrl(pieces[place + 1] ?? '')}
        sx={{ font: 'inherit', fontWeight: 'bold', verticalAlign: 'baseline' }}
      >
        {piece}
      </Link>
    );
  });
}
