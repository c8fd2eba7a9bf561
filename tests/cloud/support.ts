/*
 * Keeps support tickets in memory and lets both sides write to them. The user's messages come in
 * through the routes and the team's through `reply`, and both end in `add`, which stores the
 * message and files its attachment under the message's id. The test can read the same desk that
 * the routes change.
 */
import type { SupportMessage } from '../../ui/support/support-cloud';
import { type CloudRequest, Refused, type Routes, signedIn } from './routes';

export interface Ticket {
  id: string;
  status: string;
  messages: SupportMessage[];
}

/** The support team's side: every ticket, the newest first. */
export class SupportDesk {
  readonly tickets: Ticket[] = [];
  /** What came or went with a message, by its id. */
  readonly files = new Map<string, File>();

  /** The team answers the latest ticket. */
  reply(body: string, file?: File): void {
    // The first ticket is the latest, because the route for new tickets puts them in front.
    // Without any ticket nothing happens.
    const [ticket] = this.tickets;
    if (ticket) this.add(ticket, { senderType: 'admin', senderName: 'Robin', body }, file);
  }

  add(ticket: Ticket, words: Pick<SupportMessage, 'senderType' | 'senderName' | 'body'>, file?: File | null): void {
    // Counts within the ticket, so the second message of `ticket-1` is `message-ticket-1-2`.
    // Messages are only ever appended here, which keeps the ids apart.
    const id = `message-${ticket.id}-${ticket.messages.length + 1}`;
    // Without a file this is null or undefined, and spreading it below adds no fields.
    const about = file && { originalFilename: file.name, fileSizeBytes: file.size, mimeType: file.type };
    ticket.messages.push({ id, ...words, createdAt: new Date().toISOString(), hasAttachment: Boolean(file), ...about });
    if (file) this.files.set(id, file);
  }
}

export function supportRoutes(desk: SupportDesk): Routes {
  const find = (request: CloudRequest): Ticket => {
    signedIn(request);
    const ticket = desk.tickets.find(({ id }) => id === request.params.id);
    if (!ticket) throw new Refused(404);
    return ticket;
  };
  // The form field with the text has another name for a new ticket than for a further message, so
  // the caller names it. A missing field gives an empty text.
  const take = (ticket: Ticket, { form }: CloudRequest, field: string): Ticket => {
    const body = String(form?.get(field) ?? '');
    desk.add(ticket, { senderType: 'user', senderName: 'Kim Miller', body }, form?.get('file') as File | null);
    return ticket;
  };
  return {
    'GET /support/tickets': (request) => signedIn(request) && { data: desk.tickets },
    'GET /support/ticket/:id': find,
    'POST /support/ticket': (request) => {
      signedIn(request);
      const ticket = { id: `ticket-${desk.tickets.length + 1}`, status: 'open', messages: [] };
      desk.tickets.unshift(ticket);
      return take(ticket, request, 'userDescription');
    },
    'POST /support/ticket/:id/message': (request) => take(find(request), request, 'body'),
    'GET /support/ticket/:id/messages/:message/image': (request) => {
      // `find` is called for its refusals; the file itself is looked up by the message id alone.
      const file = find(request) && desk.files.get(request.params.message ?? '');
      if (!file) throw new Refused(404);
      return new Response(file, { headers: { 'Content-Type': file.type } });
    },
  };
}
