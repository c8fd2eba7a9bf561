import type { ReactNode } from 'react';
import { MainCard } from '../cards/main-card';

/** A card that a table fills. A table that is a page of its own ends with more room. */
export function TableCard({ children }: { children: ReactNode }) {
  return (
    <MainCard
      component="section"
      content={false}
      sx={{ flexShrink: 0, '& .main-table.main-table': { marginBottom: 0 } }}
    >
      {children}
    </MainCard>
  );
}
