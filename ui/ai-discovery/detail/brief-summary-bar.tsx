/*
 * Shows the figures of a set above a form that asks the service to change it. The number of tracks
 * comes from the playlist as it stands, recognition and genres from the brief, and the duration is
 * estimated. Genres are stripped of duplicates and empty entries, because each one is also the key
 * of its chip. What is typed lives in a draft, goes out trimmed through `onRefine`, and is cleared
 * only when that reports success.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import ThumbUpOutlined from '@mui/icons-material/ThumbUpOutlined';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useDraft } from '../../accounts/drafts';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import type { PlaylistBrief } from '../discovery-records';
import { durationText } from '../duration';

/**
 * An assumed average, as no track lengths are passed in.
 */
const MINUTES_PER_TRACK = 3.5;

interface BriefSummaryBarProps {
  playlistId: string;
  brief: PlaylistBrief;
  trackCount: number;
  /**
   * Makes the box read-only, so that the words cleared after a success are the ones that were
   * sent.
   */
  isRefining: boolean;
  /**
   * Resolves to true when the service has taken the words in; false leaves them in the box.
   */
  onRefine: (message: string) => Promise<boolean>;
}

/** What the set was made for, and the box to ask for another turn of it. */
export function BriefSummaryBar({ playlistId, brief, trackCount, isRefining, onRefine }: BriefSummaryBarProps) {
  const text = useText();
  // The key holds the id of the set, so words meant for one set do not turn up at another.
  const [typed, setTyped] = useDraft(`ai/refine/${playlistId}`);
  // With 20 tracks this gives 70 minutes, and with 3 it rounds 10.5 up to 11. With no tracks the
  // product is 0, so the duration from the brief counts instead; if that is missing too, the
  // result is 0 and a dash is shown.
  const minutes = Math.round(trackCount * MINUTES_PER_TRACK) || Math.round(brief.duration_minutes ?? 0);

  const submit = async () => {
    const message = typed.trim();
    // Blank words and a second request during a running one end here, however the form was
    // submitted.
    if (!message || isRefining) return;
    // Words that have changed nothing can be sent again, or put better.
    if (await onRefine(message)) setTyped('');
  };

  return (
    <MainCard sx={{ flexShrink: 0, marginBottom: 1.5 }}>
      <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', columnGap: 3, rowGap: 1 }}>
        <Figure icon={<QueueMusicRounded />} label={text('ai.figure.tracks')}>
          {trackCount}
        </Figure>
        <Figure icon={<ScheduleRounded />} label={text('ai.figure.duration')}>
          {minutes > 0 ? text(...durationText(minutes, 'ai.whole-minutes')) : '—'}
        </Figure>
        <Figure icon={<ThumbUpOutlined />} label={text('ai.figure.recognition')}>
          {brief.recognition || '—'}
        </Figure>
        <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5, minWidth: 0 }}>
          {[...new Set(brief.genre_blend)].filter(Boolean).map((genre) => (
            <Chip key={genre} size="small" label={genre} />
          ))}
        </Stack>
      </Stack>
      <Stack
        component="form"
        direction="row"
        sx={{ gap: 1, marginTop: 1.5 }}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void submit();
        }}
      >
        <TextField
          fullWidth
          size="small"
          value={typed}
          placeholder={text('ai.refine.placeholder')}
          onChange={({ target }) => setTyped(target.value)}
          slotProps={{ htmlInput: { 'aria-label': text('ai.refine'), readOnly: isRefining } }}
        />
        <Button
          type="submit"
          variant="outlined"
          disabled={!typed.trim()}
          loading={isRefining}
          loadingPosition="start"
          startIcon={<AutoAwesomeRounded />}
          sx={{ flexShrink: 0 }}
        >
          {text(isRefining ? 'ai.refining' : 'ai.refine')}
        </Button>
      </Stack>
    </MainCard>
  );
}

/** French has capitals only where a text begins. */
const IN_FRENCH = { textTransform: 'none', '&::first-letter': { textTransform: 'uppercase' } };

/**
 * One icon with a caption and its value. The zero minimum widths let it shrink inside the flex
 * row, so long values wrap instead of widening the row. Each word of the value gets a capital,
 * "well known" becoming "Well Known", but in French only the first: "Well known". That rule uses
 * `::first-letter`, which needs a block element, hence the `div`.
 */
function Figure({ icon, label, children }: { icon: ReactNode; label: string; children: ReactNode }) {
  return (
    <Stack
      direction="row"
      sx={{ alignItems: 'center', gap: 1, minWidth: 0, '& svg': { fontSize: 20, color: 'text.secondary' } }}
    >
      {icon}
      <div style={{ minWidth: 0 }}>
        <Typography variant="caption" component="div" sx={{ textTransform: 'uppercase', color: 'text.secondary' }}>
          {label}
        </Typography>
        <Typography
          variant="subtitle2"
          component="div"
          sx={{ overflowWrap: 'anywhere', textTransform: 'capitalize', ':lang(fr) &': IN_FRENCH }}
        >
          {children}
        </Typography>
      </div>
    </Stack>
  );
}
