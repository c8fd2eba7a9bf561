/*
 * Takes an answer as free text, as ready options or as a skip. Box and chips share one string:
 * chosenIn reads from it which options are on, and toggle writes the new choice back as a list
 * with commas, so there is no second record to keep in step. For an open question the string is
 * the draft; for an edit it is local state. The skip chip hands its value over at once and leaves
 * the box alone.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import { useState } from 'react';
import { useDraft } from '../../accounts/drafts';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { useText } from '../../locales/use-text';
import type { FollowUpOption } from '../discovery-records';
import { PromptField } from '../prompt-field';
import type { SkipChip } from './brief-fields';

interface AnswerInputProps {
  /** Names the box: the question that it answers. */
  question: string;
  /** An answer that was given before and is being changed. */
  initialAnswer?: string;
  submitLabel?: string;
  /** Ready answers. Several can be taken, and changed in the box. */
  options?: readonly FollowUpOption[];
  skipChip?: SkipChip;
  busy: boolean;
  onSubmit: (answer: string) => void;
  onCancel?: () => void;
}

/** What the user has typed under the open question. */
export const ANSWER_DRAFT = 'ai/answer';

export function AnswerInput(props: AnswerInputProps) {
  const { question, initialAnswer, submitLabel, options = [], skipChip, busy, onSubmit, onCancel } = props;
  const text = useText();
  const [draft, setDraft] = useDraft(ANSWER_DRAFT);
  // Read on the first render only. An empty string still counts as an edit; just undefined selects
  // the draft, so changing an old answer does not touch what is typed under the open question.
  const [changed, setChanged] = useState(initialAnswer);
  const [answer, setAnswer] = changed === undefined ? [draft, setDraft] : [changed, setChanged];
  const chosen = chosenIn(answer, options);
  const isReady = answer.trim() !== '' && !busy;

  const toggle = (value: string) => {
    // Works on the values found, so free text is replaced by the value clicked. Taking pop out of
    // "pop, rock" leaves "rock".
    const next = chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value];
    setAnswer(next.join(', '));
  };

  return (
    <Stack sx={{ gap: 1.5 }}>
      {(options.length > 0 || skipChip) && (
        <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 1 }}>
          {options.map(({ label, value }) => (
            <ChoiceChip
              key={value}
              size="medium"
              label={label}
              disabled={busy}
              isOn={chosen.includes(value)}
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
      <PromptField
        label={question}
        placeholder={text('ai.answer.placeholder')}
        minRows={2}
        value={answer}
        disabled={busy}
        onType={setAnswer}
        onSend={() => isReady && onSubmit(answer.trim())}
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

/** The values that an answer is made of, as long as it says nothing else. */
function chosenIn(answer: string, options: readonly FollowUpOption[]): string[] {
  const chosen: string[] = [];
  for (let rest = answer.trim(); rest; ) {
    // The added comma makes the last value match like the others and keeps "pop" from matching
    // "pop rock". In "pop, rock" the first match cuts 3 + 2 characters and leaves "rock"; the
    // second leaves nothing and ends the loop.
    const option = options.find(({ value }) => value && `${rest}, `.startsWith(`${value}, `));
    // One unknown piece empties the whole result: "pop, rock please" turns no chip on.
    if (!option) return [];
    chosen.push(option.value);
    rest = rest.slice(option.value.length + 2);
  }
  return chosen;
}
