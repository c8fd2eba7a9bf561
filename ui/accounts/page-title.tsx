/*
 * Sets a page's main heading and, if one is given, a link at the far end of the same row. Both
 * share a baseline, so the smaller link lines up with the larger heading.
 */
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { Link as RouterLink } from 'react-router';

interface Props {
  title: string;
  /** The way to the neighbouring page, on the same line. */
  link?: { to: string; label: string };
}

export function PageTitle({ title, link }: Props) {
  return (
    <Stack direction="row" sx={{ justifyContent: 'space-between', alignItems: 'baseline', mb: 3, gap: 2 }}>
      <Typography variant="h3" component="h1">
        {title}
      </Typography>
      {link && (
        <Link component={RouterLink} to={link.to} variant="body1" sx={{ textAlign: 'right' }}>
          {link.label}
        </Link>
      )}
    </Stack>
  );
}
