/*
 * Shows where a track stands in the DJ's rotation: its status, when it was last played, and its
 * plays in the current period beside those in the prior one. The status and the counts come with
 * the track; only the change between the two periods is worked out here, and its row is left out
 * when neither has a play.
 */
import Avatar from '@mui/material/Avatar';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { TrackDetail } from '../../../common/played-tracks';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { ROTATION_COLORS, ROTATION_ICONS, RotationChip } from '../rotation-chip';
import { lastPlayedAge } from '../time/relative-age';

/** In percent. From nothing to something counts as all of it. */
function changeOf(current: number, prior: number): number {
  // From 4 plays to 6 is 2 / 4, so 50; from 4 to none is -100. The check keeps a prior count of
  // zero out of the division.
  if (prior > 0) return Math.round(((current - prior) / prior) * 100);
  return current > 0 ? 100 : 0;
}

export function RotationStatusCard({ track }: { track: TrackDetail }) {
  const text = useText();
  const { rotationStatus: status, currentPlays, priorPlays, lifetimePlays, lastPlayedAt } = track;
  // Already rounded when the colour of its row is chosen: from 1000 plays to 1002 is 0.2 percent,
  // which becomes 0 and gets no colour. The message takes a fraction, so 50 is passed to it as
  // 0.5.
  const change = changeOf(currentPlays, priorPlays);
  const Icon = ROTATION_ICONS[status];
  // Becomes the first part of "primary.lighter" and "primary.main", so whatever is chosen here
  // must be a palette colour that has both shades.
  const color = status === 'none' ? 'primary' : ROTATION_COLORS[status];
  return (
    <TitledCard title={text('rotation-status')} help={text('rotation-status.help')}>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2, marginBottom: 2 }}>
        <Avatar sx={{ width: 56, height: 56, backgroundColor: `${color}.lighter`, color: `${color}.main` }}>
          <Icon />
        </Avatar>
        <div>
          <RotationChip status={status} />
          <Typography variant="body2" sx={{ marginTop: 0.5, color: 'text.secondary' }}>
            {text('rotation-status.last-played', { age: text(...lastPlayedAge(lastPlayedAt)) })}
          </Typography>
        </div>
      </Stack>
      <Row label={text('rotation-status.current')} value={text('play-count', { count: currentPlays })} />
      <Row label={text('rotation-status.prior')} value={text('play-count', { count: priorPlays })} />
      <Row label={text('rotation-status.lifetime')} value={text('count', { count: lifetimePlays })} />
      {currentPlays + priorPlays > 0 && (
        <Row
          label={text('rotation-status.change')}
          value={text('rotation-status.percent', { percent: change / 100 })}
          color={change > 0 ? 'success' : change < 0 ? 'warning' : undefined}
        />
      )}
    </TitledCard>
  );
}

/**
 * Without a colour the value looks like the text around it; only the change passes one.
 */
function Row({ label, value, color }: { label: string; value: string; color?: 'success' | 'warning' }) {
  return (
    <Stack direction="row" sx={{ justifyContent: 'space-between', paddingBlock: 0.5 }}>
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        {label}
      </Typography>
      <Typography variant="body2" color={color} sx={{ fontWeight: 'bold' }}>
        {value}
      </Typography>
    </Stack>
  );
}
