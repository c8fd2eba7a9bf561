import type SvgIcon from '@mui/material/SvgIcon';
import { styled } from '@mui/material/styles';
import ToggleButton, { type ToggleButtonProps } from '@mui/material/ToggleButton';
import type { ReactNode } from 'react';
import { FormattedNumber } from 'react-intl';

interface FilterToggleProps extends Omit<ToggleButtonProps, 'value'> {
  Icon: typeof SvgIcon;
  label: string;
  /** Absent until it is known: its place is kept. */
  count: number | undefined;
  endIcon?: ReactNode;
}

/** A filter with the number of tracks that it would leave. */
export function FilterToggle({ Icon, label, count, endIcon, ...button }: FilterToggleProps) {
  return (
    <Toggle {...button} value={label} size="small" color="primary">
      <Icon fontSize="inherit" />
      {label}
      {count !== 0 && <Count>{count && <FormattedNumber value={count} />}</Count>}
      {endIcon}
    </Toggle>
  );
}

const Toggle = styled(ToggleButton)({
  height: 28,
  gap: 4,
  padding: '0 8px',
  fontSize: '0.75rem',
  whiteSpace: 'nowrap',
  '& > svg': { fontSize: '1rem' },
});

const Count = styled('span')(({ theme: { palette } }) => ({
  minWidth: 40,
  height: 16,
  padding: '0 5px',
  borderRadius: 8,
  fontSize: '0.6875rem',
  lineHeight: '16px',
  color: palette.text.secondary,
  backgroundColor: palette.action.hover,
  '.Mui-selected > &': { color: palette.primary.contrastText, backgroundColor: palette.primary.main },
}));
