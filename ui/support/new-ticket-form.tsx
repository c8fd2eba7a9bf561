/*
 * Shows the form that opens a support ticket and sends what was written in it. MessageInput hands
 * the letter to send, which passes it to the create mutation and answers true or false for whether
 * it was created. Both of these outcomes come with a notice, while an empty letter is turned away
 * without one.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { MessageInput } from './message-input';
import { type Letter, NEW_TICKET, useCreateSupportTicket } from './support-cloud';

/** Begins a conversation with the support team. */
export function NewTicketForm() {
  const text = useText();
  const { mutateAsync: create } = useCreateSupportTicket();

  const send = async (letter: Letter): Promise<boolean> => {
    // A log without words is enough here, unlike in a reply, which needs a body.
    if (!letter.body && !letter.log) return false;
    try {
      await create(letter);
    } catch (error) {
      showNotice(`${text('support.not-created')} ${explainFailure(error as Error, text)}`, 'error');
      return false;
    }
    showNotice(text('support.created'), 'success');
    return true;
  };
  return (
    <Stack sx={{ gap: 2 }}>
      <div>
        <Typography variant="h4" component="h2">
          {text('support')}
        </Typography>
        <Typography sx={{ color: 'text.secondary' }}>{text('support.invitation')}</Typography>
      </div>
      <MessageInput ticketId={NEW_TICKET} placeholder={text('support.describe')} includesLogs onSend={send} />
    </Stack>
  );
}
