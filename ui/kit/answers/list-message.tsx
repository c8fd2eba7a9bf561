import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

/** Stands in a card in place of what there is none of. */
export function ListMessage({ children }: { children: ReactNode }) {
  return (
    <Typography variant="body2" sx={{ margin: 'auto', padding: 3, textAlign: 'center', color: 'text.secondary' }}>
      {children}
    </Typography>
  );
}
