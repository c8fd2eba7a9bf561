/*
 * Draws the messages of a ticket as a scrolling log. The box is laid out in reverse so that it
 * rests at its end, but it holds a single Stack, and inside that the messages keep the order of
 * the array. Message picks the avatar and name by sender type, and shows an attachment either as a
 * picture or as a chip with the file name.
 */
import InsertDriveFileOutlined from '@mui/icons-material/InsertDriveFileOutlined';
import PersonRounded from '@mui/icons-material/PersonRounded';
import SupportAgentRounded from '@mui/icons-material/SupportAgentRounded';
import Avatar from '@mui/material/Avatar';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Divider from '@mui/material/Divider';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useRef } from 'react';
import { formatStorage } from '../kit/values/format-track';
import { useText } from '../locales/use-text';
import { AttachmentImage } from './attachment-image';
import { formatRelativeTime } from './relative-time';
import type { SupportMessage } from './support-cloud';

interface TicketMessageListProps {
  ticketId: string;
  /**
   * Expected oldest first, since the last entry ends up at the bottom, where the box opens.
   */
  messages: readonly SupportMessage[];
}

/** A conversation. It begins at its end, and comes back there with each new message. */
export function TicketMessageList({ ticketId, messages }: TicketMessageListProps) {
  const text = useText();
  // In a reversed column the scroll offset counts from the end: 0 is the bottom, and scrolling up
  // makes it negative. That is why the effect below goes to top 0 to reach the newest message. It
  // depends on the number of messages, so a refetch that brings no new ones leaves the reader
  // where they are.
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each new message.
  useEffect(() => {
    // The braces matter: newer engines return a promise, which React would take for a clean-up function.
    box.current?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [messages.length]);
  return (
    <Box
      ref={box}
      role="log"
      aria-label={text('support.conversation')}
      tabIndex={0}
      // The other way round, a box stays at its end while pictures come and make it longer.
      sx={{ display: 'flex', flexDirection: 'column-reverse', maxHeight: 'calc(100vh - 400px)', overflowY: 'auto' }}
    >
      <Stack divider={<Divider />}>
        {messages.map((message) => (
          <Message key={message.id} ticketId={ticketId} message={message} />
        ))}
      </Stack>
    </Box>
  );
}

function Message({ ticketId, message }: { ticketId: string; message: SupportMessage }) {
  const text = useText();
  // Any other sender type is drawn as the user, under the name that the message carries.
  const isFromTeam = message.senderType === 'admin';
  // Judged by the MIME type alone, without a look at hasAttachment or the file name. A message
  // without a type is not an image.
  const isImage = message.mimeType?.startsWith('image/') ?? false;
  // The chip checks that the size is a number and not that it is truthy, so a file of 0 bytes
  // still shows its size.
  const { originalFilename: fileName, fileSizeBytes: fileSize } = message;
  // May also be null, undefined or an empty string, all of which React draws as nothing. A file
  // without a name gets no chip.
  const hasFile = message.hasAttachment && fileName && !isImage;
  return (
    <Stack direction="row" sx={{ gap: 1.5, paddingBlock: 2 }}>
      <Avatar sx={{ width: 32, height: 32, backgroundColor: isFromTeam ? 'grey.600' : 'primary.main' }}>
        {isFromTeam ? <SupportAgentRounded fontSize="small" /> : <PersonRounded fontSize="small" />}
      </Avatar>
      <Stack sx={{ flexGrow: 1, minWidth: 0, gap: 0.5 }}>
        <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', columnGap: 1 }}>
          <Typography variant="subtitle1" component="span">
            {isFromTeam ? text('support.team') : message.senderName}
          </Typography>
          <Typography variant="caption" sx={{ color: 'text.secondary' }}>
            {formatRelativeTime(message.createdAt, text)}
          </Typography>
          {hasFile && (
            <Chip
              size="small"
              variant="outlined"
              icon={<InsertDriveFileOutlined />}
              label={typeof fileSize === 'number' ? `${fileName} (${formatStorage(fileSize, text)})` : fileName}
            />
          )}
        </Stack>
        <Typography sx={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{message.body}</Typography>
        {isImage && <AttachmentImage ticketId={ticketId} messageId={message.id} />}
      </Stack>
    </Stack>
  );
}
