import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useMemo } from 'react';
import type { WishlistItem } from '../../../common/wishlist';
import type { BulkTrack, VariantPick } from '../../dj-pools/store/bulk-job-slice';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { variantKey } from '../../dj-pools/track-downloads';
import { useDownloadPercent } from '../../dj-pools/use-download-percent';
import { explainFailure } from '../../locales/explain-failure';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';

interface BulkDownloadItemRowProps {
  item: WishlistItem;
  /** The choice is made. */
  isFixed: boolean;
}

const SKIP = '';

export function BulkDownloadItemRow({ item, isFixed }: BulkDownloadItemRowProps) {
  const { id, artist, title, genre, bpm, key, label } = item;
  const text = useText();
  const track = useDjPoolStore(({ wishlistBulkJob }) => wishlistBulkJob.perTrack[id]);
  const choices = useChoices(id);
  const pick = useDjPoolStore((store) => store.setBulkTrackVariantPick);
  const facts = [...(genre ?? []), bpm && text('bulk.bpm', { bpm }), key, label].filter(Boolean);
  const picked = track?.pick && variantKey(track.pick.poolSlug, track.pick.variant);

  return (
    <Box
      data-testid="bulk-item"
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: '1fr', sm: 'minmax(0, 1fr) 320px 150px' },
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
      </div>
      <TextField
        select
        fullWidth
        size="small"
        label={text(choices.size > 0 ? 'bulk.variant' : 'bulk.no-variants')}
        disabled={choices.size === 0 || isFixed}
        value={picked && choices.has(picked) ? picked : SKIP}
        onChange={({ target }) => pick(id, choices.get(target.value) ?? null)}
        slotProps={{
          htmlInput: { 'aria-label': text('bulk.variant-for', { artist, title }) },
          inputLabel: { shrink: choices.size > 0 },
          select: { displayEmpty: choices.size > 0 },
        }}
      >
        <MenuItem value={SKIP}>{text('bulk.skip')}</MenuItem>
        {[...choices].map(([choice, { poolName, variant }]) => (
          <MenuItem key={choice} value={choice}>
            {text('bulk.variant-of', { pool: poolName, version: variant.variantLabel.trim() || variant.title })}
          </MenuItem>
        ))}
      </TextField>
      {track && <BulkStatusChip track={track} />}
    </Box>
  );
}

interface Choice extends VariantPick {
  poolName: string;
}

/** Every version that a pool has of the wish, by its key. */
function useChoices(id: number): ReadonlyMap<string, Choice> {
  const results = useDjPoolStore((store) => store.wishlistDownloadData[id]?.candidates);
  return useMemo(() => {
    const usable = (results ?? []).filter(({ failure }) => !failure);
    return new Map(
      usable.flatMap(({ poolSlug, poolDisplayName: poolName, variants }) =>
        variants.map((variant) => [variantKey(poolSlug, variant), { poolSlug, poolName, variant }] as const),
      ),
    );
  }, [results]);
}

function BulkStatusChip({ track }: { track: BulkTrack }) {
  const text = useText();
  const download = track.downloadStatus === 'downloading' ? track.pick : undefined;
  const percent = useDownloadPercent(download?.poolSlug, download?.variant.id);
  const [label, color] = DOWNLOAD_STATES[track.downloadStatus] ?? SEARCH_STATES[track.searchStatus] ?? [];
  if (!label) return null;
  return (
    <Chip
      size="small"
      color={color}
      label={percent === undefined ? text(label) : text('bulk.state.percent', { percent })}
      title={track.failure && explainFailure(track.failure, text)}
      sx={{ justifySelf: 'start' }}
    />
  );
}

type State = [label: MessageKey, color: 'default' | 'primary' | 'info' | 'success' | 'warning' | 'error'];

const DOWNLOAD_STATES: Partial<Record<BulkTrack['downloadStatus'], State>> = {
  done: ['bulk.state.downloaded', 'success'],
  downloading: ['bulk.state.downloading', 'info'],
  queued: ['bulk.state.queued', 'default'],
  error: ['bulk.state.failed', 'error'],
};
const SEARCH_STATES: Partial<Record<BulkTrack['searchStatus'], State>> = {
  searching: ['bulk.state.searching', 'default'],
  'no-matches': ['bulk.state.no-matches', 'warning'],
  error: ['bulk.state.search-failed', 'error'],
  matched: ['bulk.state.ready', 'primary'],
};
