import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface PageMessageProps {
  icon?: ReactNode;
  title?: string;
  /** The first level on a page that has no other title. */
  heading?: 'h1' | 'h2';
  explanation: ReactNode;
  /** What the user can do now: buttons or links that lead there. */
  children?: ReactNode;
}

/** Stands in the middle of a page or card in place of what it cannot show. Where a sentence is enough: `ListMessage`. */
export function PageMessage({ icon, title, heading = 'h2', explanation, children }: PageMessageProps) {
  return (
    <Stack
      sx={{
        alignItems: 'center',
        gap: 1,
        maxWidth: 560,
        margin: 'auto',
        padding: 3,
        textAlign: 'center',
        textWrap: 'balance',
        color: 'text.secondary',
        '& > svg': { fontSize: 48 },
      }}
    >
      {icon}
      {title && (
        <Typography variant={heading === 'h1' ? 'h4' : 'h5'} component={heading} sx={{ color: 'text.primary' }}>
          {title}
        </Typography>
      )}
      <Typography>{explanation}</Typography>
      {children && (
        <Stack direction="row" sx={{ justifyContent: 'center', flexWrap: 'wrap', gap: 1, marginTop: 1 }}>
          {children}
        </Stack>
      )}
    </Stack>
  );
}
