import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { useText } from '../../locales/use-text';
import type { FollowUpOption } from '../discovery-records';
import type { SkipChip } from './brief-fields';
import { isSendKey } from './is-send-key';

interface AnswerInputProps {
  /** Names the box: the question that it answers. */
  question: string;
  initialAnswer?: string;
  submitLabel?: string;
  /** Ready answers. Several can be taken, and changed in the box. */
  options?: readonly FollowUpOption[];
  skipChip?: SkipChip;
  busy: boolean;
  onSubmit: (answer: string) => void;
  onCancel?: () => void;
}

export function AnswerInput(props: AnswerInputProps) {
  const { question, initialAnswer = '', submitLabel, options = [], skipChip, busy, onSubmit, onCancel } = props;
  const text = useText();
  const [answer, setAnswer] = useState(initialAnswer);
  const [chosen, setChosen] = useState<string[]>([]);
  const isReady = answer.trim() !== '' && !busy;

  const toggle = (value: string) => {
    const next = chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value];
    setChosen(next);
    setAnswer(next.join(', '));
  };
  const type = (typed: string) => {
    setAnswer(typed);
    if (typed.trim() !== chosen.join(', ').trim()) setChosen([]);
  };

  return (
    <Stack sx={{ gap: 1.5 }}>
      {(options.length > 0 || skipChip) && (
        <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 1 }}>
          {options.map(({ label, value }) => (
            <Chip
              key={value}
              label={label}
              disabled={busy}
              aria-pressed={chosen.includes(value)}
              color={chosen.includes(value) ? 'primary' : 'default'}
              onClick={() => toggle(value)}
            />
          ))}
          {skipChip && (
            <Chip
              variant="outlined"
              label={text(skipChip.label)}
              disabled={busy}
              onClick={() => onSubmit(skipChip.value)}
              sx={{ marginInlineStart: options.length > 0 ? 'auto' : 0 }}
            />
          )}
        </Stack>
      )}
      <TextField
        autoFocus
        fullWidth
        multiline
        minRows={2}
        maxRows={8}
        value={answer}
        disabled={busy}
        placeholder={text('ai.answer.placeholder')}
        onChange={({ target }) => type(target.value)}
        onKeyDown={(event) => {
          if (isSendKey(event) && isReady) onSubmit(answer.trim());
        }}
        slotProps={{ htmlInput: { 'aria-label': question } }}
      />
      <Stack direction="row" sx={{ justifyContent: 'flex-end', gap: 1 }}>
        {onCancel && (
          <Button color="secondary" disabled={busy} onClick={onCancel}>
            {text('cancel')}
          </Button>
        )}
        <Button variant="contained" disabled={!isReady} onClick={() => onSubmit(answer.trim())}>
          {submitLabel ?? text('continue')}
        </Button>
      </Stack>
    </Stack>
  );
}
