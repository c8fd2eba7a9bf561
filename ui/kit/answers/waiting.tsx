/*
 * Sets a small spinner beside whatever the caller passes in; role="status" lets screen readers
 * announce it politely, and the column layout puts several children below one another.
 */
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

/** Says what is being waited for. */
export function Waiting({ children }: { children: ReactNode }) {
  return (
    <Stack role="status" direction="row" spacing={1.5} sx={{ alignItems: 'center', paddingBlock: 1 }}>
      <CircularProgress size={18} />
      <Typography variant="body2" component="div" sx={{ display: 'flex', flexDirection: 'column' }}>
        {children}
      </Typography>
    </Stack>
  );
}
