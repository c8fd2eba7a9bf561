import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';

interface OneOfProps<Value extends string> {
  /** What is chosen, for those who do not see it. */
  label: string;
  value: Value;
  choices: readonly (readonly [value: Value, name: string])[];
  onChange: (value: Value) => void;
  isVertical?: boolean;
}

/** Buttons side by side, one of which is always chosen. */
export function OneOf<Value extends string>({ label, value, choices, onChange, isVertical }: OneOfProps<Value>) {
  return (
    <ToggleButtonGroup
      exclusive
      size="small"
      orientation={isVertical ? 'vertical' : 'horizontal'}
      aria-label={label}
      value={value}
      // A click on the chosen one gives none.
      onChange={(_event, chosen: Value | null) => chosen && onChange(chosen)}
      sx={{ flexShrink: 0, alignSelf: isVertical ? 'start' : undefined }}
    >
      {choices.map(([choice, name]) => (
        <ToggleButton
          key={choice}
          value={choice}
          sx={{ minWidth: 48, whiteSpace: 'nowrap', justifyContent: isVertical ? 'start' : undefined }}
        >
          {name}
        </ToggleButton>
      ))}
    </ToggleButtonGroup>
  );
}
