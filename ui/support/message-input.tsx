/*
 * A form for one message to support, with a draft kept per ticket and, inside the application, the
 * log as an optional attachment. Submitting first collects the log if it is wanted, then hands the
 * trimmed text and the log to `onSend`. Only when that answers true are the draft dropped and the
 * checkbox reset; otherwise the text stays for another try.
 */
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useIsMutating } from '@tanstack/react-query';
import { type FormEvent, useRef, useState } from 'react';
import { dropSentDraft, useDraft } from '../accounts/drafts';
import { showNotice } from '../kit/notice';
import { useText } from '../locales/use-text';
import { collectLogFiles } from './collect-log-files';
import { draftPlace, type Letter, letterKey } from './support-cloud';

/**
 * Applies to the text as typed, before trimming: the field enforces it through `maxLength`, and
 * the counter below shows the same length.
 */
const LONGEST_MESSAGE = 5000;

interface MessageInputProps {
  /** Whose draft it shows. */
  ticketId: string;
  placeholder: string;
  /** The log goes with the message unless the user says otherwise. */
  includesLogs?: boolean;
  /** True when the message is sent: only then does the field become empty. */
  onSend: (letter: Letter) => Promise<boolean>;
}

/** Where the user writes to the support team. */
export function MessageInput({ ticketId, placeholder, includesLogs = false, onSend }: MessageInputProps) {
  const text = useText();
  const [draft, setDraft] = useDraft(draftPlace(ticketId));
  // The prop gives only the starting value. A later change of it does not touch the user's choice
  // until a message has been sent.
  const [withLogs, setWithLogs] = useState(includesLogs);
  const [isCollecting, setCollecting] = useState(false);
  // The mutation is counted by its key across the query client, so the form also shows as busy
  // when it is mounted again during a send. Collecting the log happens before `onSend` is called
  // and needs its own flag.
  const isSending = useIsMutating({ mutationKey: letterKey(ticketId) }) > 0 || isCollecting;
  // Without the bridge there is no log to fetch, so the checkbox is hidden and `send` skips the
  // collecting.
  const hasLogs = globalThis.RendererBridge !== undefined;

  const findLog = async (): Promise<File | undefined> => {
    setCollecting(true);
    // Only the first file is used. A failure becomes an empty list, so `log` is undefined and the
    // message still goes out, with a warning if it has any words.
    const [log] = await collectLogFiles().catch((error) => {
      console.error('[Support] Failed to collect log files:', error);
      return [];
    });
    setCollecting(false);
    // Without words either, nothing is sent.
    if (!log && draft.trim()) showNotice(text('support.no-logs'), 'warning');
    return log;
  };
  const send = async () => {
    const log = withLogs && hasLogs ? await findLog() : undefined;
    // An empty draft is passed on as well: whether it is sent is for `onSend` to decide. On false,
    // the draft and the checkbox stay as they are.
    if (!(await onSend({ body: draft.trim(), log }))) return;
    // Another user may write here by now.
    dropSentDraft(draftPlace(ticketId), draft);
    setWithLogs(includesLogs);
  };
  // A busy window gets both clicks of a double click before it can disable the button.
  const isTaken = useRef(false);
  // The ref changes at once, while the disabled button has to wait for the next render. Of two
  // quick clicks, the first sets it and the second returns before anything is collected or sent.
  const submit = async (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    if (isTaken.current) return;
    isTaken.current = true;
    await send();
    isTaken.current = false;
  };

  return (
    <Stack component="form" noValidate onSubmit={submit} sx={{ gap: 1 }}>
      <TextField
        multiline
        minRows={4}
        maxRows={6}
        label={text('support.question')}
        placeholder={placeholder}
        value={draft}
        disabled={isSending}
        onChange={({ target }) => setDraft(target.value)}
        helperText={text('support.length', { count: draft.length, most: LONGEST_MESSAGE })}
        slotProps={{
          htmlInput: { maxLength: LONGEST_MESSAGE },
          inputLabel: { shrink: true },
          // What was pasted may have lost its end.
          formHelperText:
            draft.length >= LONGEST_MESSAGE ? { sx: { fontWeight: 600, color: 'text.primary' } } : undefined,
        }}
      />
      <Stack direction="row" sx={{ alignItems: 'start', justifyContent: 'space-between', gap: 2 }}>
        {hasLogs && (
          <div>
            <FormControlLabel
              control={<Checkbox checked={withLogs} onChange={(_event, checked) => setWithLogs(checked)} />}
              label={text('support.include-logs')}
              disabled={isSending}
            />
            {withLogs && (
              <Typography variant="body2" sx={{ color: 'text.secondary' }}>
                {text('support.logs-go-along')}
              </Typography>
            )}
          </div>
        )}
        <Button
          type="submit"
          variant="contained"
          loading={isSending}
          loadingPosition="start"
          sx={{ flexShrink: 0, marginInlineStart: 'auto' }}
        >
          {text(isSending ? 'support.sending' : 'support.send')}
        </Button>
      </Stack>
    </Stack>
  );
}
