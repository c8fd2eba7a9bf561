/*
 * Draws the library's file formats as a pie, with a list beside it that serves as legend. Both are
 * made from one array of slices, so colours, shares and order agree. A click on either runs
 * `showFormat`, which logs the choice and opens the track list filtered by that format. An empty
 * answer is met before `Formats` is drawn.
 */
import ButtonBase from '@mui/material/ButtonBase';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UseQueryResult } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import type { FileFormatShare } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { ListMessage } from '../kit/answers/list-message';
import { TitledCard } from '../kit/cards/titled-card';
import { Donut } from '../kit/charts/donut';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';

/**
 * Looked up by the exact name, capitals included.
 */
const FORMAT_COLORS: Record<string, string> = {
  MP3: '#ef4444',
  FLAC: '#14b8a6',
  WAV: '#3b82f6',
  AAC: '#f97316',
  M4A: '#06b6d4',
  OGG: '#eab308',
  WMA: '#a855f7',
  AIFF: '#0ea5e9',
  ALAC: '#10b981',
};

export function FileFormatBreakdownCard({ query }: { query: UseQueryResult<FileFormatShare[]> }) {
  const text = useText();
  return (
    <TitledCard title={text('file-formats')} help={text('file-formats.help')} subtitle={text('file-formats.subtitle')}>
      <Answer query={query} placeholder={300}>
        {(formats) =>
          formats.length > 0 ? <Formats formats={formats} /> : <ListMessage>{text('file-formats.none')}</ListMessage>
        }
      </Answer>
    </TitledCard>
  );
}

function Formats({ formats }: { formats: FileFormatShare[] }) {
  const text = useText();
  const navigate = useNavigate();
  const total = formats.reduce((sum, { count }) => sum + count, 0);
  // A format without a colour of its own gets one by its place on the colour circle: the second of
  // four has place 1, so 1 * 360 / 4 gives a hue of 90. That hue can change when the number of
  // formats does. The label is also the React key in the list, so formats must not repeat.
  const slices = formats.map(({ format, count }, place) => ({
    label: format,
    value: count,
    text: text('file-formats.share', { count, percent: (count / total) * 100 }),
    color: FORMAT_COLORS[format] ?? `hsl(${(place * 360) / formats.length}, 70%, 60%)`,
  }));
  const showFormat = (format: string) => {
    analytics.logDashboardFileFormatClick(format);
    // Encoded, so that a name with a space or `&` stays one parameter. `void` marks that the
    // navigation is not waited for.
    void navigate(`/music/my-music?filter=fileFormat&format=${encodeURIComponent(format)}`);
  };
  return (
    <Stack direction="row" sx={{ gap: 2, alignItems: 'center' }}>
      <div style={{ flex: '1 1 0', minWidth: 0 }}>
        <Donut
          slices={slices}
          height={300}
          innerRadius={0}
          onClick={(index) => slices[index] && showFormat(slices[index].label)}
        />
      </div>
      <Stack sx={{ flex: '0 1 auto', minWidth: 0, maxHeight: 300, overflowY: 'auto' }}>
        {slices.map(({ label, text: share, color }) => (
          <ButtonBase
            key={label}
            onClick={() => showFormat(label)}
            sx={{
              justifyContent: 'start',
              gap: 1,
              padding: 0.75,
              borderRadius: 0.5,
              '&:hover': { backgroundColor: 'action.hover' },
              // The list would cut it off.
              '&:focus-visible': { outlineOffset: -2 },
            }}
          >
            <span style={{ flex: 'none', width: 10, height: 10, borderRadius: '50%', backgroundColor: color }} />
            <Typography variant="body2">{label}</Typography>
            <Typography variant="body2" noWrap sx={{ marginInlineStart: 'auto', color: 'text.secondary' }}>
              {share}
            </Typography>
          </ButtonBase>
        ))}
      </Stack>
    </Stack>
  );
}
