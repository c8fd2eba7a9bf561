/*
 * Puts together the page of one track, whose id comes from the address. One query for the track's
 * details feeds the header and the cards, except for the play history, which gets the id alone and
 * asks for its own data. The header stands from the start, and is empty until the details are
 * there; the cards are drawn from the loaded track.
 */
import NorthEastRounded from '@mui/icons-material/NorthEastRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import SouthWestRounded from '@mui/icons-material/SouthWestRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import { Link, useParams } from 'react-router';
import type { TrackDetail } from '../../../common/played-tracks';
import { Answer } from '../../kit/answers/answer';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { KindVisibilityToggle } from '../kind-visibility-toggle';
import { useTrackDetail } from '../set-history-queries';
import { playHistoryTrack } from '../track-lists/set-history-play-button';
import { trackLinks } from '../track-lists/track-links';
import { FamiliarityCard } from './familiarity-card';
import { MixFlowGraph } from './mix-flow-graph';
import { PlayHistoryCard } from './play-history-card';
import { RotationStatusCard } from './rotation-status-card';
import { SetPositionCard } from './set-position-card';

/** How one track has fared in the DJ's sets. */
export default function TrackHistoryPage() {
  const text = useText();
  // An id that is missing or not a number becomes NaN, which equals nothing, so the comparison
  // below then lets no track through.
  const trackId = Number(useParams().trackId);
  const query = useTrackDetail(trackId);
  // With other kinds of sets the track stays on show until its new figures come; another track does not.
  const track = query.data?.trackId === trackId ? query.data : undefined;
  // Header and cards both get the track that passed the check, not the data of the query, so they
  // cannot show two different tracks, or one that the address has already left.
  return (
    <>
      {track ? <TrackHeader track={track} /> : <PageHeader />}
      <Stack sx={{ gap: 2, paddingBottom: 4 }}>
        <Answer query={{ ...query, data: track }} failure={text('track-history.failed')} placeholder={600}>
          {(detail) => <TrackHistory track={detail} />}
        </Answer>
      </Stack>
    </>
  );
}

function TrackHeader({ track }: { track: TrackDetail }) {
  const text = useText();
  // The key comes in two forms: camelotKey is the one to read, and rawKey goes to the player along
  // with the track.
  const { title, artist, camelotKey, bpm, year, filePath, rawKey } = track;
  // Artist, key and tempo keep their places with a dash when they are unknown. The year has no
  // dash: the filter below drops it, so that no separator is left hanging at the end.
  const facts = [
    artist || '—',
    camelotKey ?? '—',
    text('track-history.bpm', { bpm: bpm ? Math.round(bpm) : '—' }),
    year,
  ];
  return (
    <PageHeader title={title || text('untitled')} description={facts.filter(Boolean).join(' · ')}>
      <Tooltip title={text(filePath ? 'track-history.play' : 'track-history.no-file')}>
        <Button
          variant="contained"
          startIcon={<PlayArrowRounded />}
          disabled={!filePath}
          onClick={() => playHistoryTrack(track, rawKey)}
        >
          {text('play')}
        </Button>
      </Tooltip>
      {trackLinks(track).map(({ label, address }) => (
        <Button key={address} variant="outlined" component={Link} to={address}>
          {text(label)}
        </Button>
      ))}
    </PageHeader>
  );
}

/**
 * The play history is keyed by the track, so React mounts a new card for another one, and nothing
 * that its table or its loading holds is carried over. The other cards simply take the new
 * figures.
 */
function TrackHistory({ track }: { track: TrackDetail }) {
  // The mix flow is seen from this track: incoming holds those played before it, outgoing those
  // played after it. Each comes with a total of its own, which must go to the same graph as its
  // list.
  const { trackId, genres, familiarity, positionDistribution, mixFlow } = track;
  return (
    <>
      <KindVisibilityToggle caption="track-history.stats-for" />
      {genres.length > 0 && (
        <Stack direction="row" sx={{ gap: 1, flexWrap: 'wrap' }}>
          {genres.map((genre) => (
            <Chip key={genre} size="small" variant="outlined" label={genre} />
          ))}
        </Stack>
      )}
      <Box sx={{ display: 'grid', gridTemplateColumns: { xs: '1fr', sm: 'repeat(3, 1fr)' }, gap: 2 }}>
        <FamiliarityCard familiarity={familiarity} />
        <RotationStatusCard track={track} />
        <SetPositionCard positions={positionDistribution} />
      </Box>
      <Box sx={{ display: 'grid', gridTemplateColumns: { xs: '1fr', sm: '1fr 1fr' }, gap: 2 }}>
        <MixFlowGraph
          direction="before"
          Icon={SouthWestRounded}
          neighbours={mixFlow.incoming}
          total={mixFlow.incomingTotal}
        />
        <MixFlowGraph
          direction="after"
          Icon={NorthEastRounded}
          neighbours={mixFlow.outgoing}
          total={mixFlow.outgoingTotal}
        />
      </Box>
      <PlayHistoryCard key={trackId} trackId={trackId} />
    </>
  );
}
