import LinearProgress, { type LinearProgressProps } from '@mui/material/LinearProgress';

/** A thin bar, from 0 to 100, beside a figure that says the same: whoever hears the page is not told twice. */
export function ShareBar({ sx, ...bar }: Pick<LinearProgressProps, 'value' | 'color' | 'sx'>) {
  return (
    <LinearProgress
      variant="determinate"
      aria-hidden
      {...bar}
      sx={[{ height: 4 }, ...(Array.isArray(sx) ? sx : [sx])]}
    />
  );
}
