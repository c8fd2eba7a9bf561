import Stack from '@mui/material/Stack';
import type { SxProps, Theme } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { createContext, type ReactNode, useId } from 'react';
import { HelpMark } from './help-mark';
import { MainCard } from './main-card';

interface TitledCardProps {
  title: ReactNode;
  help?: string;
  /** One line below the title. */
  subtitle?: string;
  /** Stands at the right end of the title. */
  action?: ReactNode;
  sx?: SxProps<Theme>;
  children: ReactNode;
}

const CARD: SxProps<Theme> = {
  display: 'flex',
  flexDirection: 'column',
  flexShrink: 0,
  minWidth: 0,
  padding: 2,
  // A table that is a page of its own ends with more room.
  '& .main-table.main-table': { marginBottom: 0 },
};

/** The id of the heading above, for what stands in many cards and is told apart by it. */
export const CardHeading = createContext<string | undefined>(undefined);

/** One of the many cards of a screen of figures. */
export function TitledCard({ title, help, subtitle, action, sx, children }: TitledCardProps) {
  const headingId = useId();
  return (
    <MainCard component="section" content={false} sx={[CARD, ...(Array.isArray(sx) ? sx : [sx])]}>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 0.75, minHeight: 32, marginBottom: subtitle ? 0 : 1 }}>
        <Typography id={headingId} variant="h5" component="h2">
          {title}
        </Typography>
        {help && <HelpMark text={help} />}
        {action && <div style={{ marginInlineStart: 'auto' }}>{action}</div>}
      </Stack>
      {subtitle && (
        <Typography variant="body2" sx={{ marginBottom: 1.5, color: 'text.secondary' }}>
          {subtitle}
        </Typography>
      )}
      <CardHeading value={headingId}>{children}</CardHeading>
    </MainCard>
  );
}
