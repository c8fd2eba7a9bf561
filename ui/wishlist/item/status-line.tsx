/*
 * Draws one line that tells how the search for a wish stands: an icon with a sentence beside it.
 * The kind in the availability picks icon, colour and wording. The schedule row matters for one
 * kind, 'nomatch', where it tells whether and when another search comes.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { WishlistScheduleRow } from '../../../common/wishlist';
import { TURNING } from '../../kit/icons/turning';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { formatNextCheck } from '../ages';
import { type AvailabilityKind, KIND_TRAITS, type WishlistAvailability } from '../availability';
import { KindIcon } from '../kind-icon';

interface WishlistStatusLineProps {
  availability: WishlistAvailability;
  row: WishlistScheduleRow | undefined;
}

const WORDS: Record<AvailabilityKind, MessageKey> = {
  available: 'wishlist.line.available',
  // By an earlier search. The latest one has failed, and so there is nothing below.
  found: 'wishlist.found-tip',
  partial: 'wishlist.line.partial',
  searching: 'wishlist.line.searching',
  pending: 'wishlist.line.searching',
  signin: 'wishlist.line.sign-in',
  'no-search': 'wishlist.no-search-tip',
  'no-pool': 'wishlist.line.no-pool',
  nomatch: 'wishlist.line.none-yet',
};

/** How the search for a wish stands, in a sentence. */
export function WishlistStatusLine({ availability, row }: WishlistStatusLineProps) {
  const { kind, label, tip } = availability;
  const text = useText();
  const { color } = KIND_TRAITS[kind];
  // Only success and warning colours reach the text; the rest stay in the secondary colour, and so
  // does 'no-pool' whatever its own colour.
  const isTold = kind !== 'no-pool' && (color === 'success' || color === 'warning');
  // Nothing is being searched until the next try.
  const isWaiting = label[0] === 'wishlist.waiting';
  const isTurning = kind === 'searching' || (kind === 'pending' && !isWaiting);
  const words = () => {
    // Waiting comes first, since a waiting wish of kind 'pending' would otherwise read as being
    // searched for.
    if (isWaiting) return text(...tip);
    if (kind !== 'nomatch' || !row) return text(WORDS[kind]);
    if (row.status === 'exhausted') return text('wishlist.line.exhausted');
    // An empty nextDueAt gives no time to format, so the plain sentence for 'nomatch' serves.
    if (!row.nextDueAt) return text(WORDS.nomatch);
    return text('wishlist.line.next-check', { when: text(...formatNextCheck(row.nextDueAt)) });
  };
  return (
    <Typography variant="body2" component="div" color={isTold ? color : 'textSecondary'}>
      <Stack direction="row" spacing={0.75} sx={{ alignItems: 'center' }}>
        <KindIcon kind={kind} sx={isTurning ? TURNING : undefined} />
        <span>{words()}</span>
      </Stack>
    </Typography>
  );
}
