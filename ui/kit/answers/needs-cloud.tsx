import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import type { ReactNode } from 'react';
import { useText } from '../../locales/use-text';
import { MainCard } from '../cards/main-card';
import { PageMessage } from './page-message';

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
      <PageMessage icon={<CloudOffOutlined />} title={needs} explanation={reason ?? text('needs-cloud')}>
        {children}
      </PageMessage>
    </MainCard>
  );
}
