import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import { APP_VERSION } from '../config/build-settings';
import { askCloud, type CloudRefusal, sendToCloud } from '../services/api';

const supportMessage = z.object({
  id: z.string(),
  /** "admin" is the support team. */
  senderType: z.string(),
  senderName: z.string().nullish(),
  createdAt: z.string(),
  body: z.string().nullish(),
  hasAttachment: z.boolean().nullish(),
  originalFilename: z.string().nullish(),
  fileSizeBytes: z.number().nullish(),
  mimeType: z.string().nullish(),
});
const supportTicket = z.object({
  id: z.string(),
  /** "closed", or a word of the team's own. */
  status: z.string(),
  messages: z.array(supportMessage).nullish(),
});

export type SupportMessage = z.infer<typeof supportMessage>;

/** What the user sends: a new ticket or a reply. */
export interface Letter {
  body: string;
  log: File | undefined;
}

/** Takes the place of the id that a new ticket does not have yet. */
export const NEW_TICKET = 'new';

export const draftPlace = (ticketId: string) => `support/${ticketId}`;

const EVERYTHING = ['support'];
export const letterKey = (ticketId: string) => [...EVERYTHING, 'letter', ticketId];
const failed =
  (words: string) =>
  ({ status, statusText }: CloudRefusal) =>
    `${words}: ${status} ${statusText}`;

/** The user's latest ticket, or null. Earlier ones are history. */
export const useLatestSupportTicket = () =>
  useQuery({
    queryKey: ['support', 'ticket'],
    queryFn: async () => {
      const failure = failed('Failed to fetch tickets');
      const { data } = await askCloud(z.object({ data: z.array(supportTicket) }), ['support', 'tickets'], { failure });
      return data[0] ?? null;
    },
    staleTime: 30_000,
  });

/** A ticket with its messages. New ones are looked for as long as it is open. */
export const useSupportTicket = (id: string) =>
  useQuery({
    queryKey: ['support', 'ticket', id],
    queryFn: () => askCloud(supportTicket, ['support', 'ticket', id], { failure: failed('Failed to fetch ticket') }),
    staleTime: 15_000,
    refetchInterval: ({ state: { data } }) => data !== undefined && data.status !== 'closed' && 60_000,
  });

export const useCreateSupportTicket = () =>
  useLetter(NEW_TICKET, ({ body, log }) =>
    sendToCloud(['support', 'ticket'], {
      body: toForm({ appVersion: APP_VERSION, userDescription: body }, log),
      failure: failed('Failed to create ticket'),
    }),
  );

export const useReplyToSupportTicket = (id: string) =>
  useLetter(id, ({ body, log }) =>
    sendToCloud(['support', 'ticket', id, 'message'], {
      body: toForm({ body }, log),
      failure: failed('Failed to reply to ticket'),
    }),
  );

/** It goes on when the user leaves the page, and is still on its way when they come back. */
function useLetter(ticketId: string, send: (letter: Letter) => Promise<unknown>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: letterKey(ticketId),
    mutationFn: send,
    // Also after a failure: the letter may have arrived, and only the answer to it got lost.
    onSettled: () => queryClient.invalidateQueries({ queryKey: EVERYTHING }),
  });
}

function toForm(fields: Record<string, string>, file: File | undefined): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) if (value) form.append(name, value);
  if (file) form.append('file', file, file.name);
  return form;
}

export const fetchAttachedImage = async (ticketId: string, messageId: string): Promise<Blob> =>
  (await sendToCloud(['support', 'ticket', ticketId, 'messages', messageId, 'image'])).blob();
