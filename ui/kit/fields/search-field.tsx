import CloseRounded from '@mui/icons-material/CloseRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import TextField, { type TextFieldProps } from '@mui/material/TextField';
import { useRef } from 'react';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useAfterPause } from '../use-after-pause';

type SearchFieldProps = Omit<TextFieldProps, 'value' | 'variant'> & {
  value: string;
  onClear: () => void;
  /** Where the label alone does not tell which of several lists is searched. */
  accessibleName?: string;
  /** Names the screen in the usage event that follows each pause in typing. Without it no event is sent. */
  analyticsContext?: string;
  analyticsDebounceMs?: number;
};

export function SearchField({
  value,
  onClear,
  accessibleName,
  analyticsContext,
  analyticsDebounceMs = 300,
  ...field
}: SearchFieldProps) {
  const text = useText();
  // The label of an empty field is hidden, and a placeholder is no name.
  const name = accessibleName ?? [field.label, field.placeholder].find((words) => typeof words === 'string');
  const input = useRef<HTMLInputElement>(null);

  useAfterPause([value], analyticsDebounceMs, () => {
    if (analyticsContext && value.trim()) analytics.logSearch(analyticsContext, value.length);
  });

  // The button goes with the text, and would take the focus with it.
  const clear = () => {
    onClear();
    input.current?.focus();
  };

  return (
    <TextField
      inputRef={input}
      variant="outlined"
      size="small"
      value={value}
      className={value ? undefined : 'collapsible'}
      sx={{ width: 300 }}
      slotProps={{
        htmlInput: { 'aria-label': name },
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <SearchRounded fontSize="small" sx={{ color: 'text.secondary' }} />
            </InputAdornment>
          ),
          endAdornment: value && (
            <InputAdornment position="end">
              <IconButton size="small" edge="end" aria-label={text('clear-search')} onClick={clear}>
                <CloseRounded fontSize="inherit" />
              </IconButton>
            </InputAdornment>
          ),
        },
      }}
      {...field}
    />
  );
}
