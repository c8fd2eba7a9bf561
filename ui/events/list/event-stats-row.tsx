/*
 * Draws four cards that are figures and filter buttons at once. The parent owns the chosen filter:
 * a click only reports the new one through onChange, and the card lights up when it comes back as
 * a prop. The figures are counted from the shown page, except the one for 'all', which is the
 * total handed in.
 */
import AudiotrackOutlined from '@mui/icons-material/AudiotrackOutlined';
import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import MusicOffOutlined from '@mui/icons-material/MusicOffOutlined';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import { useIntl } from 'react-intl';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import type { BrivoraEvent } from '../brivora-records';
import { countEvents, type EventFilter } from './event-filter';

/**
 * The order here is that of the cards. 'hidden' has no card, so while it is the filter none of
 * them is pressed.
 */
const CARDS: { filter: EventFilter; label: MessageKey; Icon: typeof EventOutlined }[] = [
  { filter: 'all', label: 'events.total', Icon: EventOutlined },
  { filter: 'upcoming', label: 'events.upcoming', Icon: EventAvailableOutlined },
  { filter: 'no-music', label: 'events.needs-music', Icon: MusicOffOutlined },
  { filter: 'has-music', label: 'events.music-plans', Icon: AudiotrackOutlined },
];

interface EventStatsRowProps {
  /** The events of the page that is shown. */
  events: readonly BrivoraEvent[];
  /** How many events the user has on all pages. */
  total: number;
  filter: EventFilter;
  /**
   * Gets 'all' when the pressed card is clicked again: two clicks on 'upcoming' report 'upcoming'
   * and, once the parent has taken that over, 'all'.
   */
  onChange: (filter: EventFilter) => void;
}

/** Counts the events, and filters them by what it counts. */
export function EventStatsRow({ events, total, filter, onChange }: EventStatsRowProps) {
  const text = useText();
  const { formatNumber } = useIntl();
  // With 20 events on the page and a total of 57, the first card says 57, while the others can say
  // 20 at most.
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: 'repeat(auto-fit, minmax(160px, 1fr))',
        gap: 1.5,
        flexShrink: 0,
        marginBottom: 2,
      }}
    >
      {CARDS.map(({ filter: own, label, Icon }) => (
        <ButtonBase
          key={own}
          aria-pressed={filter === own}
          onClick={() => onChange(filter === own ? 'all' : own)}
          sx={{
            justifyContent: 'start',
            gap: 1.5,
            padding: 1.5,
            border: '1px solid',
            borderColor: filter === own ? 'primary.main' : 'divider',
            borderRadius: 1,
            backgroundColor: 'background.paper',
            textAlign: 'start',
            '&:hover, &:focus-visible': { backgroundColor: 'action.hover' },
          }}
        >
          <Icon sx={{ color: filter === own ? 'primary.main' : 'text.secondary' }} />
          <span>
            <Typography variant="h4" component="span" sx={{ display: 'block' }}>
              {formatNumber(own === 'all' ? total : countEvents(events, own))}
            </Typography>
            <Typography variant="body2" component="span" sx={{ color: 'text.secondary' }}>
              {text(label)}
            </Typography>
          </span>
        </ButtonBase>
      ))}
    </Box>
  );
}
