import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useText } from '../locales/use-text';
import { MainCard } from './main-card';

interface NeedsCloudProps {
  /** What the page gets from the cloud, as a sentence: "Curated playlists come from the Harbenlow cloud." */
  needs: string;
  /** Why there is nothing here, where it is another service that is missing. */
  reason?: string;
  /** What the user can do instead: buttons or links that lead there. */
  children?: ReactNode;
}

/** Stands under a page's title, in place of its controls, in a build that names no cloud: see `hasHostedCloud`. */
export function NeedsCloud({ needs, reason, children }: NeedsCloudProps) {
  const text = useText();
  return (
    <MainCard component="section">
      <Stack
        sx={{ alignItems: 'center', gap: 1, maxWidth: 560, marginInline: 'auto', padding: 3, textAlign: 'center' }}
      >
        <CloudOffOutlined sx={{ fontSize: 40, color: 'text.secondary' }} />
        <Typography variant="h5" component="h2">
          {needs}
        </Typography>
        <Typography sx={{ color: 'text.secondary' }}>{reason ?? text('needs-cloud')}</Typography>
        {children && (
          <Stack direction="row" sx={{ justifyContent: 'center', flexWrap: 'wrap', gap: 1, marginTop: 1 }}>
            {children}
          </Stack>
        )}
      </Stack>
    </MainCard>
  );
}
