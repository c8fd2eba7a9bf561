import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';

interface FilterSelectProps<Value extends string> {
  label: string;
  /** Names the choice that leaves nothing out. */
  everything: string;
  /** Empty or missing while nothing is left out. */
  value: Value | '' | undefined;
  choices: readonly (readonly [value: Value, name: string])[];
  onChange: (value: Value | undefined) => void;
  width: number;
}

/** Chooses one kind, or everything. */
export function FilterSelect<Value extends string>(props: FilterSelectProps<Value>) {
  const { label, everything, value, choices, onChange, width } = props;
  // The last one of the chosen kind can go while it is chosen.
  const isKnown = !value || choices.some(([choice]) => choice === value);
  const all = isKnown ? choices : [...choices, [value, value] as const];
  return (
    <TextField
      select
      size="small"
      label={label}
      value={value ?? ''}
      onChange={({ target }) => onChange(all.find(([choice]) => choice === target.value)?.[0])}
      slotProps={{ inputLabel: { shrink: true }, select: { displayEmpty: true } }}
      sx={{ width }}
    >
      <MenuItem value="">{everything}</MenuItem>
      {all.map(([choice, name]) => (
        <MenuItem key={choice} value={choice}>
          {name}
        </MenuItem>
      ))}
    </TextField>
  );
}
