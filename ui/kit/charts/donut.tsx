import { PieChart } from '@mui/x-charts/PieChart';

interface Slice {
  label: string;
  value: number;
  /** The value as the tooltip tells it: "12 plays". */
  text: string;
  color: string;
}

interface DonutProps {
  slices: Slice[];
  height?: number;
  /** 0 makes it a pie. */
  innerRadius?: number | string;
  /** Without one, a list beside it has to name the colours. */
  legend?: 'beside' | 'below';
  onClick?: (index: number) => void;
}

const BELOW = { direction: 'horizontal', position: { vertical: 'bottom', horizontal: 'center' } } as const;

export function Donut({ slices, height = 240, innerRadius = 40, legend, onClick }: DonutProps) {
  return (
    <PieChart
      height={height}
      hideLegend={!legend}
      slotProps={{ legend: legend === 'below' ? BELOW : undefined }}
      margin={8}
      series={[
        {
          data: slices.map(({ label, value, color }, id) => ({ id, label, value, color })),
          innerRadius,
          cornerRadius: 4,
          highlightScope: { highlight: 'item', fade: 'global' },
          valueFormatter: (_value, { dataIndex }) => slices[dataIndex]?.text ?? '',
        },
      ]}
      onItemClick={onClick && ((_event, { dataIndex }) => onClick(dataIndex))}
      // Thin lines part the slices. Gaps would take a dozen small ones more of the circle than they have.
      sx={({ palette }) => ({
        '& .MuiPieArc-root': {
          cursor: onClick && 'pointer',
          stroke: slices.length > 1 ? palette.background.paper : 'none',
          strokeWidth: 1,
        },
      })}
    />
  );
}
