/*
 * Shows guest requests as a dense list in a titled card: title and artist first, the guest's name
 * below when there is one, and a chip for the status. It holds no state, and the rows stand in the
 * order in which they are passed in.
 */
import Chip from '@mui/material/Chip';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemText from '@mui/material/ListItemText';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import type { BrivoraGuestRequest } from '../brivora-records';
import { joined, wordChip } from '../event-texts';

/** What guests would like to hear, and what became of it. */
export function GuestRequests({ requests }: { requests: readonly BrivoraGuestRequest[] }) {
  // The list scrolls within 260 pixels, and its tabIndex lets the keyboard reach it. A request
  // without an id takes its index as key.
  const text = useText();
  return (
    <TitledCard title={text('event.requests')} sx={{ marginBottom: 3 }}>
      <List dense disablePadding tabIndex={0} sx={{ maxHeight: 260, overflowY: 'auto' }}>
        {requests.map(({ id, title, artist, guestName, status }, index) => (
          <ListItem key={id ?? index} disableGutters divider>
            <ListItemText
              primary={joined(' – ', title, artist)}
              secondary={guestName && text('event.requested-by', { name: guestName })}
            />
            {status && <Chip size="small" {...wordChip(status, text)} />}
          </ListItem>
        ))}
      </List>
    </TitledCard>
  );
}
