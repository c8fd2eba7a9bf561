/*
 * Lays out titled cards in a grid that drops columns by itself as the window narrows.
 */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface DashboardSectionProps {
  title: ReactNode;
  /** Cards to a row in a wide window, and how narrow one may become. */
  columns: number;
  minWidth: number;
  children: ReactNode;
}

export function DashboardSection({ title, columns, minWidth, children }: DashboardSectionProps) {
  // Five columns have four gaps of 16px, 64 in all. With a `minWidth` of 170, five cards fit from
  // 5 * 170 + 64 = 914px; below that 170px wins and a row holds fewer. The 16 must match `gap: 2`
  // in the grid.
  const gaps = 16 * (columns - 1);
  return (
    <section>
      <Typography variant="h4" component="h2" gutterBottom>
        {title}
      </Typography>
      <Box
        sx={{
          display: 'grid',
          gap: 2,
          gridTemplateColumns: `repeat(auto-fill, minmax(max(${minWidth}px, (100% - ${gaps}px) / ${columns}), 1fr))`,
        }}
      >
        {children}
      </Box>
    </section>
  );
}
