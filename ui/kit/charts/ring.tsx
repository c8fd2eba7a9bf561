/*
 * Draws a gauge as a thin ring and lays the children over its middle, by putting both into the
 * same grid cell. The gauge's own text is emptied so that it doesn't show through them.
 */
import Box from '@mui/material/Box';
import { Gauge, gaugeClasses } from '@mui/x-charts/Gauge';
import type { ReactNode } from 'react';

interface RingProps {
  /** 0 to 100. */
  value: number;
  /** A colour of the theme, as "success.main", or any other. */
  color: string;
  /**
   * Width and height in pixels. At 120 the outer radius is 60 and the inner one 49.2, so the band
   * is 10.8 wide.
   */
  size?: number;
  /** Stands in the middle. */
  children: ReactNode;
}

export function Ring({ value, color, size = 120, children }: RingProps) {
  return (
    <Box sx={{ display: 'grid', placeItems: 'center', flex: 'none', '&& > *': { gridArea: '1 / 1' } }}>
      <Gauge
        value={value}
        width={size}
        height={size}
        margin={0}
        innerRadius="82%"
        text=""
        sx={{
          color,
          [`& .${gaugeClasses.valueArc}`]: { fill: 'currentColor' },
          [`& .${gaugeClasses.referenceArc}`]: { fill: 'var(--mui-palette-action-hover)' },
        }}
      />
      <Box sx={{ textAlign: 'center' }}>{children}</Box>
    </Box>
  );
}
