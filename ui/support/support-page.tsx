/*
 * Shows the latest ticket where there is a hosted cloud, and otherwise a hint with the mail
 * address, if one is configured. LatestTicket chooses between the conversation and the form for a
 * new ticket. It remembers only the id of the ticket that the user has left, so a ticket with
 * another id takes the place of the form as soon as the query brings it.
 */
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useDrafts } from '../accounts/drafts';
import { buildSetting, hasHostedCloud } from '../config/build-settings';
import { Answer } from '../kit/answers/answer';
import { NeedsCloud } from '../kit/answers/needs-cloud';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { NewTicketForm } from './new-ticket-form';
import { draftPlace, NEW_TICKET, useLatestSupportTicket } from './support-cloud';
import { TicketConversation } from './ticket-conversation';

const MAIL_ADDRESS = buildSetting('SUPPORT_EMAIL');

/** The user's line to the support team. */
export default function SupportPage() {
  const text = useText();
  return (
    <>
      <PageHeader />
      {hasHostedCloud ? (
        <MainCard>
          <LatestTicket />
        </MainCard>
      ) : (
        <NeedsCloud needs={text('support.needs-cloud')}>
          {MAIL_ADDRESS && <Typography>{text('support.write-to', { address: MAIL_ADDRESS })}</Typography>}
        </NeedsCloud>
      )}
    </>
  );
}

function LatestTicket() {
  const text = useText();
  const query = useLatestSupportTicket();
  /** The closed ticket that the user has done with. */
  const [leftTicket, setLeftTicket] = useState<string>();
  // Stays undefined for an open ticket, so the effect below never leaves one by itself, even if a
  // draft for a new ticket exists.
  const closedTicket = query.data?.status === 'closed' ? query.data.id : undefined;
  // Whoever had begun to write of something else finds their words again.
  useEffect(() => {
    // The drafts are read once with getState and not subscribed to, so this runs when a closed
    // ticket turns up and not with each word typed later.
    if (closedTicket && useDrafts.getState().texts[draftPlace(NEW_TICKET)]) setLeftTicket(closedTicket);
  }, [closedTicket]);
  return (
    <Answer query={query} failure={text('support.tickets-failed')} placeholder={200}>
      {(ticket) =>
        ticket && ticket.id !== leftTicket ? (
          <TicketConversation key={ticket.id} ticketId={ticket.id} onNewTicket={() => setLeftTicket(ticket.id)} />
        ) : (
          <>
            <NewTicketForm />
            {ticket && (
              <Button size="small" onClick={() => setLeftTicket(undefined)}>
                {text('support.back')}
              </Button>
            )}
          </>
        )
      }
    </Answer>
  );
}
