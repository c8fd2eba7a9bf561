/*
 * Provides the compact toggle button of the filter bar and the small figure that sits inside it.
 * The two are tied by styling: the figure changes colour with the selected state of the button
 * around it.
 */
import type SvgIcon from '@mui/material/SvgIcon';
import { styled } from '@mui/material/styles';
import ToggleButton, { type ToggleButtonProps } from '@mui/material/ToggleButton';
import { FormattedNumber } from 'react-intl';

/**
 * The value is left out because the label fills it in.
 */
interface FilterToggleProps extends Omit<ToggleButtonProps, 'value'> {
  Icon: typeof SvgIcon;
  label: string;
}

export function FilterToggle({ Icon, label, children, ...button }: FilterToggleProps) {
  return (
    <Toggle {...button} value={label} size="small" color="primary">
      <Icon fontSize="inherit" />
      {label}
      {children}
    </Toggle>
  );
}

/** A figure within a toggle. Until it is known its place is kept, and also when it is nothing. */
export function FilterCount({ value }: { value: number | undefined }) {
  // Zero hides the figure but keeps its width, so the button does not shrink. An unknown value
  // leaves an empty pill in view.
  return (
    <Count style={{ visibility: value === 0 ? 'hidden' : undefined }}>
      {value !== undefined && <FormattedNumber value={value} />}
    </Count>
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

/**
 * The selected colours need the figure to be a direct child of the button.
 */
const Count = styled('span')(({ theme: { palette } }) => ({
  minWidth: 36,
  height: 16,
  padding: '0 5px',
  borderRadius: 8,
  fontSize: '0.6875rem',
  lineHeight: '16px',
  color: palette.text.primary,
  backgroundColor: palette.action.hover,
  '.Mui-selected > &': { color: palette.primary.contrastText, backgroundColor: palette.primary.main },
}));
