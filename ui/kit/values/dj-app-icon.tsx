/*
 * Shows the icon of a DJ program at a given size, chosen by its slug from a table of drawings. The
 * shapes are laid out on the 24 by 24 grid of `SvgIcon`, and their strokes have fixed colours that
 * do not follow the theme.
 */
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import type { DjProgramSlug } from '../../../common/dj';

/** A deck of each program's own make: drawn here, in the program's colour. */
const DRAWINGS: Record<DjProgramSlug, ReactNode> = {
  serato: (
    <g fill="none" stroke="#e8a93e" strokeWidth="2.2">
      <circle cx="12" cy="12" r="9" />
      <path d="M8.5 14.5c1.5 1.5 7 1.5 7-1s-7-1-7-3.3 5.5-2.4 7-.7" strokeLinecap="round" />
    </g>
  ),
  virtualdj: (
    <g fill="none" stroke="#f0524f" strokeWidth="2.2" strokeLinecap="round" strokeLinejoin="round">
      <circle cx="12" cy="12" r="9" />
      <path d="m8.5 9 3.5 7 3.5-7" />
    </g>
  ),
  djay: (
    <g fill="none" stroke="#4096ff" strokeWidth="2.2" strokeLinecap="round">
      <circle cx="12" cy="12" r="9" />
      <circle cx="11" cy="13" r="2.6" />
      <path d="M13.6 13V7.5" />
    </g>
  ),
};

export function DjAppIcon({ slug, size }: { slug: DjProgramSlug | null; size: number }) {
  // Null is a valid slug and gives the crossed-out eye, so `DRAWINGS` is never asked for it.
  if (!slug) return <VisibilityOffOutlined sx={{ fontSize: size }} />;
  return <SvgIcon sx={{ fontSize: size }}>{DRAWINGS[slug]}</SvgIcon>;
}
