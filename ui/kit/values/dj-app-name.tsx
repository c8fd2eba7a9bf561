import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { DjProgramSlug } from '../../../common/dj';
import { DjAppIcon } from './dj-app-icon';

interface DjAppNameProps {
  slug: DjProgramSlug;
  name: string;
  /** What it has, in short. */
  details?: string | false;
}

/** Stands above what a DJ program has of a track. */
export function DjAppName({ slug, name, details }: DjAppNameProps) {
  return (
    <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
      <DjAppIcon slug={slug} size={18} />
      <Typography variant="body2">{name}</Typography>
      {details && (
        <Typography variant="caption" color="textSecondary">
          {details}
        </Typography>
      )}
    </Stack>
  );
}
