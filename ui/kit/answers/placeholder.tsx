import Skeleton, { type SkeletonProps } from '@mui/material/Skeleton';

/** Keeps a place until its content comes. Most contents come so soon that it never shows. */
export function Placeholder(props: SkeletonProps) {
  return (
    <Skeleton
      variant="rounded"
      animation={false}
      {...props}
      sx={{ '@keyframes appear': { from: { opacity: 0 } }, animation: 'appear 0.3s 0.2s both' }}
    />
  );
}
