/*
 * Sums up an event above its songs: the main contact, the date and time, the venues and the number
 * of guests. The texts are made first with the helpers of event-texts, and the markup then leaves
 * out what turned out empty. An event with few details therefore gets a short header, not blank
 * labels.
 */
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import type { BrivoraEventDetail } from '../brivora-records';
import { ContactAvatar } from '../contact-avatar';
import {
  contactDisplayName,
  formatEventDateLong,
  formatEventTimeRange,
  formatVenues,
  joined,
  primaryEventContact,
  wordChip,
} from '../event-texts';

/** For whom the event is, when and where. */
export function EventHeader({ event }: { event: BrivoraEventDetail }) {
  const text = useText();
  const contact = primaryEventContact(event);
  // May be empty. The contact is still shown if there is an email, but a phone number alone is not
  // enough.
  const name = contactDisplayName(contact);
  // Undefined for an event without contacts, and then no chip is drawn.
  const role = event.eventContacts[0]?.role;
  const when = joined(
    ' · ',
    formatEventDateLong(event.eventDate),
    formatEventTimeRange(event.eventTime, event.endTime),
  );
  const where = formatVenues(event.venues);
  // A missing count is treated as 0, and the chip needs at least one guest.
  const guestCount = event.guestCount ?? 0;
  return (
    <Stack
      direction="row"
      sx={{ flexShrink: 0, flexWrap: 'wrap', alignItems: 'center', columnGap: 4, rowGap: 1.5, marginBottom: 2 }}
    >
      {contact && (name || contact.email) && (
        <Stack direction="row" sx={{ alignItems: 'center', gap: 1.5 }}>
          <ContactAvatar contact={contact} size={44} />
          <div>
            <Typography variant="subtitle1" component="p" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
              {name}
              {role && <Chip size="small" label={wordChip(role, text).label} />}
            </Typography>
            <Typography variant="body2" sx={{ color: 'text.secondary' }}>
              {joined(' · ', contact.email, contact.phone)}
            </Typography>
          </div>
        </Stack>
      )}
      <div>
        {when && <Typography>{when}</Typography>}
        {where && (
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {where}
          </Typography>
        )}
      </div>
      {guestCount > 0 && <Chip size="small" label={text('event.guest-count', { count: guestCount })} />}
    </Stack>
  );
}
