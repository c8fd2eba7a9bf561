/*
 * Draws one turn of the conversation as a card. An open card, whether its question is current or
 * its answer is being changed, holds an AnswerInput; a closed one shows the answer and, unless
 * dimmed, a button to edit it. The card keeps no state: the parent decides through the props which
 * card is open, locked or dimmed, and hears of sending, starting and cancelling through callbacks.
 */
import EditOutlined from '@mui/icons-material/EditOutlined';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { Ref } from 'react';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import type { FollowUpOption } from '../discovery-records';
import { AnswerInput } from './answer-input';
import type { SkipChip } from './brief-fields';

interface ConversationTurnCardProps {
  question: string;
  hint?: string;
  answer?: string;
  /** The question is open. */
  active?: boolean;
  editing?: boolean;
  /**
   * Locks the box and the edit button. Dimming alone only fades the card and hides that button.
   */
  busy: boolean;
  /** An answer before it is being changed. */
  dimmed?: boolean;
  /**
   * Reaches the box only while the card is open and not being edited; the same holds for the
   * options.
   */
  skipChip?: SkipChip;
  options?: readonly FollowUpOption[];
  onSubmit: (answer: string) => void;
  onStartEdit?: () => void;
  onCancelEdit?: () => void;
  ref?: Ref<HTMLDivElement>;
}

/** A question with its answer, or with the box for one. */
export function ConversationTurnCard(props: ConversationTurnCardProps) {
  // The empty default matters for an edit: AnswerInput takes undefined for an open question and
  // would show the draft.
  const {
    question,
    hint,
    answer = '',
    active,
    editing,
    busy,
    dimmed,
    onSubmit,
    onStartEdit,
    onCancelEdit,
    ref,
  } = props;
  const text = useText();
  const isOpen = active || editing;
  // The span around the edit button lets the tooltip work while the button is disabled, since a
  // disabled button fires no pointer events.
  return (
    <MainCard
      ref={ref}
      sx={{ flexShrink: 0, opacity: dimmed ? 0.5 : 1, ...(active && { borderColor: 'primary.main' }) }}
    >
      <Stack direction="row" sx={{ alignItems: 'flex-start', gap: 1 }}>
        <Stack sx={{ flexGrow: 1, minWidth: 0, gap: 0.5 }}>
          <Typography
            variant="subtitle2"
            component="h2"
            sx={{ textTransform: 'uppercase', letterSpacing: '0.04em', overflowWrap: 'anywhere' }}
          >
            {question}
          </Typography>
          {hint && (
            <Typography variant="body2" sx={{ color: 'text.secondary', overflowWrap: 'anywhere' }}>
              {hint}
            </Typography>
          )}
          {!isOpen && <Typography sx={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{answer}</Typography>}
        </Stack>
        {!isOpen && !dimmed && (
          <Tooltip title={text('ai.edit-answer.hint')}>
            <span>
              <IconButton size="small" aria-label={text('ai.edit-answer')} disabled={busy} onClick={onStartEdit}>
                <EditOutlined fontSize="inherit" />
              </IconButton>
            </span>
          </Tooltip>
        )}
      </Stack>
      {isOpen && (
        <Stack sx={{ marginTop: 1.5 }}>
          <AnswerInput
            question={question}
            busy={busy}
            onSubmit={onSubmit}
            {...(editing
              ? { initialAnswer: answer, submitLabel: text('save'), onCancel: onCancelEdit }
              : { skipChip: props.skipChip, options: props.options })}
          />
        </Stack>
      )}
    </MainCard>
  );
}
