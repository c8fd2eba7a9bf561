/*
 * Draws one wish of the bulk job: the song with its facts and any failure, the choice of a
 * version, and a chip for how far it has come. The row takes its track from the store by the
 * wish's id, and hands it to the choice and the chip. The chip merges two states into one: what
 * the download says wins, and what the search says shows only while no download state applies.
 */
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import type { WishlistItem } from '../../../common/wishlist';
import { explainPoolFailure } from '../../dj-pools/explain-pool-failure';
import type { BulkTrack } from '../../dj-pools/store/bulk-job-slice';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { useDownloadPercent } from '../../dj-pools/use-download-percent';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { VariantSelect } from './variant-select';

interface BulkDownloadItemRowProps {
  item: WishlistItem;
  /** The choice is made. */
  isFixed: boolean;
}

export function BulkDownloadItemRow({ item, isFixed }: BulkDownloadItemRowProps) {
  const { id, artist, title, genre, bpm, key, label } = item;
  const text = useText();
  // Undefined as long as the job has no entry for the wish. The row then shows the song without a
  // chip.
  const track = useDjPoolStore(({ wishlistBulkJob }) => wishlistBulkJob.perTrack[id]);
  // Missing facts fall out at the end, a tempo of 0 or null among them. Genres "House" and "Disco"
  // with 124 bpm, no key and no label give three chips.
  const facts = [...(genre ?? []), bpm && text('bulk.bpm', { bpm }), key, label].filter(Boolean);
  return (
    <Box
      data-testid="bulk-item"
      sx={{
        display: 'grid',
        // The song of a version stands in its choice when it is another one, and must be read whole.
        gridTemplateColumns: { xs: '1fr', sm: 'minmax(0, 2fr) minmax(320px, 3fr) 130px' },
        alignItems: 'center',
        gap: 1.5,
        paddingInline: 3,
        paddingBlock: 1.25,
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      <div>
        <Typography variant="subtitle2" component="p" sx={{ overflowWrap: 'anywhere' }}>
          {text('pools.track', { artist, title })}
        </Typography>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.5, marginTop: 0.5 }}>
          {facts.map((fact) => (
            <Chip key={fact} size="small" variant="outlined" label={fact} />
          ))}
        </Box>
        {track?.failure && (
          <Typography variant="caption" component="p" color="error">
            {explainPoolFailure(track.failure, text)}
          </Typography>
        )}
      </div>
      <VariantSelect item={item} track={track} disabled={isFixed} />
      {track && <BulkStatusChip id={id} track={track} />}
    </Box>
  );
}

function BulkStatusChip({ id, track }: { id: number; track: BulkTrack }) {
  const { searchStatus, downloadStatus, pick } = track;
  const text = useText();
  // Set only while the download runs. Otherwise the hook below gets undefined twice, since a hook
  // must be called on each render and cannot be skipped.
  const download = downloadStatus === 'downloading' ? pick : undefined;
  // When there is a number it replaces the words on the chip, while the colour stays that of the
  // state.
  const percent = useDownloadPercent(download?.poolSlug, download?.variant.id);
  const isSure = useDjPoolStore(({ wishlistDownloadData }) =>
    wishlistDownloadData[id]?.candidates?.some(({ matchConfidence }) => matchConfidence === 'high'),
  );
  // Tells apart why a found song has no pick. With a "high" match from some pool it counts as
  // skipped; with none the user is asked to check it.
  const unpicked = isSure ? SKIPPED : TO_CHECK;
  const search = searchStatus === 'matched' && !pick ? unpicked : SEARCH_STATES[searchStatus];
  // A download status without an entry, such as the "idle" that a stopped run leaves behind, falls
  // through to the search state, so a song with a pick reads as ready again. If neither has an
  // entry, there is no chip.
  const [label, color] = DOWNLOAD_STATES[downloadStatus] ?? search ?? [];
  if (!label) return null;
  return (
    <Chip
      size="small"
      color={color}
      label={percent === undefined ? text(label) : text('bulk.state.percent', { percent })}
      sx={{ justifySelf: 'start' }}
    />
  );
}

type State = [label: MessageKey, color: 'default' | 'primary' | 'info' | 'success' | 'warning' | 'error'];

/**
 * Partial on purpose of the lookup above: a status left out here hands over to the search state.
 */
const DOWNLOAD_STATES: Partial<Record<BulkTrack['downloadStatus'], State>> = {
  done: ['bulk.state.downloaded', 'success'],
  downloading: ['bulk.state.downloading', 'info'],
  queued: ['bulk.state.queued', 'default'],
  error: ['bulk.state.failed', 'error'],
};
/**
 * "matched" applies only with a pick. Without one the chip uses one of the two states below
 * instead.
 */
const SEARCH_STATES: Partial<Record<BulkTrack['searchStatus'], State>> = {
  searching: ['bulk.state.searching', 'default'],
  'no-matches': ['bulk.state.no-matches', 'warning'],
  error: ['bulk.state.search-failed', 'error'],
  matched: ['bulk.state.ready', 'primary'],
};
const SKIPPED: State = ['bulk.state.skipped', 'default'];
/** What was found may be another song or version, so it is for the user to choose. */
const TO_CHECK: State = ['wishlist.partial', 'warning'];
