/*
 * Lays out the figures of one set as a grid of small cards. A list of tiles is built first, each
 * with a name, an icon and a finished value, and one loop then draws them all alike.
 */
import AlbumOutlined from '@mui/icons-material/AlbumOutlined';
import AvTimerRounded from '@mui/icons-material/AvTimerRounded';
import HourglassBottomRounded from '@mui/icons-material/HourglassBottomRounded';
import HourglassTopRounded from '@mui/icons-material/HourglassTopRounded';
import PlayCircleOutlineRounded from '@mui/icons-material/PlayCircleOutlineRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import SpeedRounded from '@mui/icons-material/SpeedRounded';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { SessionMetrics } from '../../../common/set-history';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { formatPlayLength } from '../time/durations';

interface SetMetricsGridProps {
  metrics: SessionMetrics;
  /**
   * Comes in already formatted, so the tile reads the same as the duration in the page header.
   */
  duration: string;
}

export function SetMetricsGrid({ metrics, duration }: SetMetricsGridProps) {
  const text = useText();
  // Zero seconds shows a dash instead of a length, as there is no play to measure.
  const length = (seconds: number) => (seconds ? formatPlayLength(seconds) : '—');
  // A tile's name is both its React key and the end of its text key, so a new tile also needs a
  // text under "metric." plus that name. The const assertion keeps the names as literals, which
  // lets those text keys be checked by type. Real plays are set against all plays, as in "31 /
  // 40".
  const tiles = [
    { name: 'duration', Icon: ScheduleRounded, value: duration },
    { name: 'real-plays', Icon: PlayCircleOutlineRounded, value: `${metrics.realPlays} / ${metrics.totalPlays}` },
    { name: 'unique-tracks', Icon: AlbumOutlined, value: metrics.uniqueTracks },
    { name: 'average', Icon: AvTimerRounded, value: length(metrics.avgTrackSec) },
    { name: 'longest', Icon: HourglassTopRounded, value: length(metrics.longestPlaySec) },
    { name: 'shortest', Icon: HourglassBottomRounded, value: length(metrics.shortestPlaySec) },
    { name: 'pace', Icon: SpeedRounded, value: text('count.with-decimal', { count: metrics.tracksPerHour }) },
  ] as const;
  // The widest layout has seven columns for the seven tiles and so fills one row. With three
  // columns they take three rows, with two columns four. An eighth tile would wrap on wide screens
  // unless the column count grows too.
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: 'repeat(2, 1fr)', sm: 'repeat(3, 1fr)', lg: 'repeat(7, 1fr)' },
        gap: 2,
      }}
    >
      {tiles.map(({ name, Icon, value }) => (
        <MainCard key={name} contentSX={{ padding: 1.5 }}>
          <Typography
            variant="caption"
            sx={{ display: 'flex', alignItems: 'center', gap: 0.5, color: 'text.secondary' }}
          >
            <Icon fontSize="inherit" />
            {text(`metric.${name}`)}
          </Typography>
          <Typography variant="h4" component="p">
            {value}
          </Typography>
        </MainCard>
      ))}
    </Box>
  );
}
