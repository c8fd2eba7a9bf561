import TextField, { type TextFieldProps } from '@mui/material/TextField';
import type { FocusEvent } from 'react';

type PromptFieldProps = Omit<TextFieldProps, 'label' | 'onChange' | 'value'> & {
  /** Names it for a screen reader: others see what stands above it. */
  label: string;
  value: string;
  onType: (value: string) => void;
  onSend: () => void;
};

/** Where the user writes to the service. Enter alone begins a new line. */
export function PromptField({ label, value, onType, onSend, ...field }: PromptFieldProps) {
  return (
    <TextField
      autoFocus
      fullWidth
      multiline
      maxRows={8}
      value={value}
      onFocus={goOnTyping}
      onChange={({ target }) => onType(target.value)}
      onKeyDown={({ key, ctrlKey, metaKey }) => {
        if (key === 'Enter' && (ctrlKey || metaKey)) onSend();
      }}
      slotProps={{ htmlInput: { 'aria-label': label } }}
      {...field}
    />
  );
}

/** A box that is focused by itself has its cursor before the words that stand there already. */
function goOnTyping({ target }: FocusEvent<HTMLInputElement | HTMLTextAreaElement>): void {
  target.setSelectionRange(target.value.length, target.value.length);
}
