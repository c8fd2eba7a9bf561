import { useTheme } from '@mui/material/styles';
import { BarChart } from '@mui/x-charts/BarChart';
import { useIntl } from 'react-intl';

export interface Bar {
  label: string | number;
  value: number;
  /** The value as the tooltip tells it: "12 plays". */
  text: string;
}

interface BarsProps {
  bars: Bar[];
  /** What is counted. */
  name: string;
  height?: number;
  /** The accent of the theme when absent. */
  color?: string;
  /** Makes room for all of them where bars are narrow. */
  areLabelsSlanted?: boolean;
  xLabel?: string;
  yLabel?: string;
  /** The part of the value axis that is shown, and where it is marked. From 0 when absent. */
  scale?: { min: number; max: number; ticks: number[] };
  /** A click anywhere above or below a bar counts: many bars are but a few pixels high. */
  onClick?: (index: number) => void;
}

const SLANTED = { angle: -60, textAnchor: 'end', fontSize: 11 } as const;

export function Bars({ bars, name, height = 240, color, areLabelsSlanted, xLabel, yLabel, scale, onClick }: BarsProps) {
  const { palette } = useTheme();
  const { formatNumber } = useIntl();
  return (
    <BarChart
      height={height}
      hideLegend
      margin={{ top: 8, right: 8, bottom: 0, left: 0 }}
      borderRadius={3}
      grid={{ horizontal: true }}
      xAxis={[
        {
          scaleType: 'band',
          data: bars.map(({ label }) => label),
          label: xLabel,
          height: 'auto',
          disableTicks: true,
          tickLabelStyle: areLabelsSlanted ? SLANTED : undefined,
          // Slanted ones fit closer together than the chart believes.
          tickLabelInterval: areLabelsSlanted ? () => true : 'auto',
        },
      ]}
      yAxis={[
        {
          label: yLabel,
          width: 'auto',
          disableLine: true,
          disableTicks: true,
          tickMinStep: 1,
          valueFormatter: (value: number) => formatNumber(value),
          ...(scale && { min: scale.min, max: scale.max, tickInterval: scale.ticks }),
        },
      ]}
      series={[
        {
          data: bars.map(({ value }) => value),
          label: name,
          color: color ?? palette.primary.main,
          minBarSize: 2,
          valueFormatter: (_value, { dataIndex }) => bars[dataIndex]?.text ?? '',
        },
      ]}
      onAxisClick={onClick && ((_event, data) => data && onClick(data.dataIndex))}
      sx={{ cursor: onClick && 'pointer' }}
    />
  );
}
