/*
 * Draws a contact's photo, or their initials on a coloured disc where no photo can be shown. The
 * colour is computed from the first and last name at each render, so nothing has to be stored to
 * keep it the same.
 */
import Avatar from '@mui/material/Avatar';
import type { BrivoraContact } from './brivora-records';
import { contactPhotoUrl } from './event-texts';

const COLORS = [
  '#F58585',
  '#F5B85C',
  '#E8D85C',
  '#8FE85C',
  '#5DD9D2',
  '#5CB8E5',
  '#7FA8E5',
  '#A87FE5',
  '#D85CC8',
  '#E85C9F',
] as const;

/** The same person has the same colour everywhere. */
function avatarColor(name: string): string | undefined {
  let hash = 0;
  // Stays within 32 signed bits and may turn negative, hence the Math.abs below. 'A' alone gives
  // 65, and 65 % 10 picks index 5, '#5CB8E5'. An empty name is hashed as 'x'.
  for (const unit of (name || 'x').split('')) hash = (Math.imul(hash, 31) + unit.charCodeAt(0)) | 0;
  return COLORS[Math.abs(hash) % COLORS.length];
}

/**
 * One blank name leaves a single initial; the question mark appears only when both are blank.
 */
const contactInitials = (first: string, last: string): string =>
  (first.trim().charAt(0) + last.trim().charAt(0)).toUpperCase() || '?';

interface ContactAvatarProps {
  contact: BrivoraContact;
  size?: number;
}

/** Says nothing that the name beside it does not say. */
export function ContactAvatar({ contact, size = 32 }: ContactAvatarProps) {
  const { firstName, lastName } = contact;
  const [first, last] = [firstName ?? '', lastName ?? ''];
  return (
    <Avatar
      aria-hidden
      src={contactPhotoUrl(contact)}
      alt=""
      sx={{
        width: size,
        height: size,
        fontSize: Math.max(11, Math.round(size * 0.4)),
        fontWeight: 600,
        color: '#1a1a1a',
        backgroundColor: avatarColor(first + last),
      }}
    >
      {contactInitials(first, last)}
    </Avatar>
  );
}
