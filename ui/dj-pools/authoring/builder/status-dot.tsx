/*
 * Draws a small round dot whose colour tells how some work stands, with a label that says the same
 * to a screen reader.
 */
import { keyframes } from '@emotion/react';
import Box from '@mui/material/Box';

export type WorkStatus = 'idle' | 'working' | 'needs-you' | 'verified';

const COLORS = { idle: 'text.disabled', working: 'info.main', 'needs-you': 'warning.main', verified: 'success.main' };
/**
 * Only the middle is given; the browser takes the element's own opacity for 0% and 100%, so the
 * dot fades and comes back.
 */
const pulse = keyframes`50% { opacity: 0.45 }`;

export function StatusDot({ status, label }: { status: WorkStatus; label: string }) {
  // An idle dot is a ring filled with the paper's colour, so it differs from the others by more
  // than its hue.
  const isHollow = status === 'idle';
  return (
    <Box
      role="img"
      aria-label={label}
      data-testid="status-dot"
      data-status={status}
      sx={{
        flex: 'none',
        width: 8,
        height: 8,
        marginTop: '7px',
        border: 2,
        borderColor: COLORS[status],
        borderRadius: '50%',
        backgroundColor: isHollow ? 'background.paper' : COLORS[status],
        ...(status === 'working' && {
          '@media (prefers-reduced-motion: no-preference)': { animation: `${pulse} 1.6s infinite` },
        }),
      }}
    />
  );
}
