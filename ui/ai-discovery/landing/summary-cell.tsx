/*
 * Condenses a set's summary into a table cell: chips for the leading genres and keys, and below
 * them a line of labelled figures. Each figure is worked out first and is false where its data is
 * missing, and the line then leaves out the false ones.
 */
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import type { GeneratedPlaylistSummary } from '../discovery-records';
import { durationText } from '../duration';

/** What a stored set sounds like, as far as the service knows. */
export function GeneratedPlaylistSummaryCell({ summary }: { summary: GeneratedPlaylistSummary | null | undefined }) {
  const text = useText();
  if (!summary) return '—';
  const { bpm_min, bpm_max, avg_popularity, avg_energy, avg_valence, total_duration_ms } = summary;
  // Returns false for a missing value but keeps a real 0. With factor 100 a share becomes a
  // percentage: 0.734 gives 73.
  const rounded = (value: number | null | undefined, factor = 1) => value != null && Math.round(value * factor);
  // The keys are message keys too, and their order here is the order on the screen. Tempo needs
  // both ends. Time is rounded to whole minutes before it is split, so 5,400,000 ms becomes 90 and
  // then 1 hour 30.
  const figures = {
    'ai.bpm': bpm_min != null && bpm_max != null && `${Math.round(bpm_min)}–${Math.round(bpm_max)}`,
    'ai.popularity': rounded(avg_popularity),
    'ai.energy': rounded(avg_energy, 100),
    'ai.mood': rounded(avg_valence, 100),
    'ai.time':
      total_duration_ms != null &&
      total_duration_ms > 0 &&
      text(...durationText(Math.round(total_duration_ms / 60_000))),
  } as const;

  return (
    <Stack sx={{ gap: 0.5 }}>
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5 }}>
        {summary.top_genres?.slice(0, 3).map((genre) => (
          <Chip key={genre} size="small" color="primary" variant="outlined" label={genre} />
        ))}
        {summary.top_keys?.slice(0, 5).map((key) => (
          <Chip key={key} size="small" label={key} />
        ))}
      </Stack>
      <Stack direction="row" sx={{ flexWrap: 'wrap', columnGap: 1.5 }}>
        {(Object.keys(figures) as (keyof typeof figures)[])
          .filter((label) => figures[label] !== false)
          .map((label) => (
            <Typography key={label} variant="caption" noWrap>
              <Typography
                component="span"
                variant="caption"
                sx={{ marginInlineEnd: 0.5, color: 'text.secondary', fontSize: '0.625rem' }}
              >
                {text(label)}
              </Typography>
              {figures[label]}
            </Typography>
          ))}
      </Stack>
    </Stack>
  );
}
