import type { ChipProps } from '@mui/material/Chip';
import { create } from 'zustand';

/** The small badges at the right of menu entries, by the entry's id. Each is set by the feature behind the entry. */
export const useMenuBadges = create<Record<string, Pick<ChipProps, 'label' | 'color' | 'variant'> | undefined>>(
  () => ({}),
);
