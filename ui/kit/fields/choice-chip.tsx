import Chip, { type ChipProps } from '@mui/material/Chip';

/** A chip that is on or off. */
export function ChoiceChip({ isOn, color = 'primary', ...chip }: ChipProps & { isOn: boolean }) {
  return (
    <Chip
      size="small"
      color={isOn ? color : 'default'}
      variant={isOn ? 'filled' : 'outlined'}
      aria-pressed={isOn}
      {...chip}
    />
  );
}
