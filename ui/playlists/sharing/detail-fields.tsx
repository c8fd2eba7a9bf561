/*
 * Two controlled text fields that edit one shared details object. Each hands its onChange a full
 * copy with its own part replaced, so a state setter fits directly.
 */
import TextField, { type TextFieldProps } from '@mui/material/TextField';
import { useText } from '../../locales/use-text';
import { MOST_DESCRIPTION_LETTERS, MOST_TITLE_LETTERS, type PlaylistDetails } from './playlist-details';

type DetailFieldProps = Omit<TextFieldProps, 'onChange' | 'value'> & {
  details: PlaylistDetails;
  onChange: (details: PlaylistDetails) => void;
};

/**
 * Further props are spread last and win over those set here. A caller's own slotProps would
 * therefore replace the length limit.
 */
export function TitleField({ details, onChange, ...field }: DetailFieldProps) {
  const text = useText();
  return (
    <TextField
      required
      label={text('playlist-details.title')}
      value={details.title}
      onChange={({ target }) => onChange({ ...details, title: target.value })}
      slotProps={{ htmlInput: { maxLength: MOST_TITLE_LETTERS } }}
      {...field}
    />
  );
}

/**
 * It sets no label itself, so the caller has to pass one.
 */
export function DescriptionField({ details, onChange, ...field }: DetailFieldProps) {
  return (
    <TextField
      multiline
      value={details.description}
      onChange={({ target }) => onChange({ ...details, description: target.value })}
      slotProps={{ htmlInput: { maxLength: MOST_DESCRIPTION_LETTERS } }}
      {...field}
    />
  );
}
