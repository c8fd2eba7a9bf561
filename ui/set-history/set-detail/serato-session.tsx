/*
 * Writes the span and length of the recorded session as one caption, with an explanation on hover.
 */
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { RawSessionSpan } from '../../../common/set-history';
import { useText } from '../../locales/use-text';
import { formatSetDuration } from '../time/durations';
import { formatZoneDateTime, formatZoneRange } from '../time/zone-time';

interface SeratoSessionProps {
  span: RawSessionSpan;
  zone: string;
}

/** The session as the DJ program recorded it, of which the set is a part. */
export function SeratoSession({ span: { startedAt, endedAt, durationSec }, zone }: SeratoSessionProps) {
  const text = useText();
  // A session without an end shows its start alone, with the date.
  const span = endedAt ? formatZoneRange(startedAt, endedAt, zone) : formatZoneDateTime(startedAt, zone);
  // The separator belongs to the duration, so a length of null or 0 leaves no stray dot behind the
  // span.
  const duration = durationSec ? ` · ${formatSetDuration(durationSec, text)}` : '';
  return (
    <Tooltip arrow title={text('set.serato-session.help')}>
      <Typography variant="caption" sx={{ color: 'text.secondary', cursor: 'help' }}>
        {text('set.serato-session', { span: span + duration })}
      </Typography>
    </Tooltip>
  );
}
