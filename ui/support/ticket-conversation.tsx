/*
 * Shows the messages of one ticket with a reply box below them, and a hint in between when the
 * ticket is closed. What the ticket query brings also feeds two effects: one stores the number of
 * messages as seen, the other uses the user's last message to drop a draft that has been sent.
 * After a reply the support queries are invalidated, and the refetched ticket brings the new
 * message.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import { useEffect } from 'react';
import { dropSentDraft } from '../accounts/drafts';
import { Placeholder } from '../kit/answers/placeholder';
import { ReadFailure } from '../kit/answers/read-failure';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { MessageInput } from './message-input';
import { draftPlace, type Letter, NEW_TICKET, useReplyToSupportTicket, useSupportTicket } from './support-cloud';
import { useSupportStore } from './support-store';
import { TicketMessageList } from './ticket-message-list';

interface TicketConversationProps {
  ticketId: string;
  /** The team has closed this ticket, and the user has something else to tell. */
  onNewTicket: () => void;
}

/** What the user and the support team have written to each other. */
export function TicketConversation({ ticketId, onNewTicket }: TicketConversationProps) {
  const text = useText();
  // Both can be set at once: when a refetch fails, the query keeps its earlier data, so the
  // failure appears above the conversation that was already there.
  const { data: ticket, error, refetch } = useSupportTicket(ticketId);
  // Undefined before the first answer and also when messages is null, and then no count is stored.
  // An empty list stores 0.
  const messageCount = ticket?.messages?.length;
  useEffect(() => {
    if (messageCount !== undefined) useSupportStore.getState().setLastSeenMessageCount(ticketId, messageCount);
  }, [ticketId, messageCount]);
  // Whatever is not from "admin" counts as the user's. Taking the last match relies on the
  // messages coming oldest first.
  const lastSent = ticket?.messages?.findLast(({ senderType }) => senderType !== 'admin')?.body;
  useEffect(() => {
    // The first message of a ticket was drafted under NEW_TICKET, before there was an id, and a
    // reply under the ticket's own id, so both places are tried.
    for (const id of [NEW_TICKET, ticketId]) if (lastSent) dropSentDraft(draftPlace(id), lastSent);
  }, [ticketId, lastSent]);

  return (
    <Stack sx={{ gap: 2 }}>
      {error && <ReadFailure message={text('support.conversation-failed')} error={error} onRetry={refetch} />}
      {!ticket && !error && <Placeholder height={200} />}
      {ticket && (
        <>
          <TicketMessageList ticketId={ticketId} messages={ticket.messages ?? []} />
          <Divider />
          {ticket.status === 'closed' && (
            <Alert
              severity="info"
              action={
                <Button size="small" color="inherit" onClick={onNewTicket}>
                  {text('support.new-ticket')}
                </Button>
              }
            >
              {text('support.closed')}
            </Alert>
          )}
          <TicketReplyBox ticketId={ticketId} />
        </>
      )}
    </Stack>
  );
}

function TicketReplyBox({ ticketId }: { ticketId: string }) {
  const text = useText();
  const { mutateAsync: reply } = useReplyToSupportTicket(ticketId);
  const send = async (letter: Letter): Promise<boolean> => {
    // A reply needs words; a log alone does not go out.
    if (!letter.body) return false;
    try {
      await reply(letter);
      return true;
    } catch (error) {
      // mutateAsync rejects on failure, so it is caught here and MessageInput gets false instead
      // of a rejection.
      showNotice(`${text('support.not-replied')} ${explainFailure(error as Error, text)}`, 'error');
      return false;
    }
  };
  return <MessageInput ticketId={ticketId} placeholder={text('support.reply')} onSend={send} />;
}
