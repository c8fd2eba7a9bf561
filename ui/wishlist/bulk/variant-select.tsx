/*
 * Offers the versions that the pools have of one wish and writes the choice into the bulk job. The
 * options come from the stored search results as a map from version key to choice, so the text
 * field deals in keys while the store receives the pick itself. Choosing to skip finds no entry in
 * the map and stores null.
 */
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useMemo } from 'react';
import type { WishlistItem } from '../../../common/wishlist';
import { groupVariantsByTrack, isAnotherTrack } from '../../dj-pools/download-panel/variant-groups';
import { type BulkTrack, isSearched, type VariantPick } from '../../dj-pools/store/bulk-job-slice';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { variantKey } from '../../dj-pools/track-downloads';
import { useText } from '../../locales/use-text';

interface VariantSelectProps {
  item: WishlistItem;
  track: BulkTrack | undefined;
  disabled: boolean;
}

const SKIP = '';

/** Every version that the pools have of one wish. */
export function VariantSelect({ item, track, disabled }: VariantSelectProps) {
  const { id, artist, title } = item;
  const text = useText();
  const pick = track?.pick;
  const choices = useChoices(id);
  const setPick = useDjPoolStore((store) => store.setBulkTrackVariantPick);
  // The pick may be missing from the current choices; the field then falls back to skip, as a
  // select needs a value that is among its options.
  const picked = pick ? variantKey(pick.poolSlug, pick.variant) : SKIP;
  const hasChoice = choices.size > 0;
  // True only after the search has ended. Before that an empty list says nothing yet, and the
  // label stays neutral.
  const isInVain = !hasChoice && track !== undefined && isSearched(track);
  const nameOf = ({ poolName: pool, variant }: Choice) => {
    const version = variant.variantLabel.trim() || text('pools.download');
    // Another song must not pass for the wanted one.
    const isOther = isAnotherTrack(groupVariantsByTrack([variant]), item);
    const song = text('pools.track', { artist: variant.artist, title: variant.title });
    return isOther ? text('bulk.song-of', { pool, song, version }) : text('bulk.variant-of', { pool, version });
  };

  return (
    <TextField
      select
      fullWidth
      size="small"
      label={text(isInVain ? 'bulk.no-variants' : 'bulk.variant')}
      disabled={!hasChoice || disabled}
      value={choices.has(picked) ? picked : SKIP}
      onChange={({ target }) => setPick(id, choices.get(target.value) ?? null)}
      slotProps={{
        htmlInput: { 'aria-label': text('bulk.variant-for', { artist, title }) },
        inputLabel: { shrink: hasChoice },
        select: { displayEmpty: hasChoice },
      }}
    >
      <MenuItem value={SKIP}>{text('bulk.skip')}</MenuItem>
      {[...choices].map(([key, choice]) => (
        <MenuItem key={key} value={key}>
          {nameOf(choice)}
        </MenuItem>
      ))}
    </TextField>
  );
}

/**
 * Extends the pick, so a chosen entry can go to the store as it is.
 */
interface Choice extends VariantPick {
  poolName: string;
}

/**
 * Options keep the order of the pools and, within each, that of its versions. Two versions with
 * the same key become one option, the later one.
 */
function useChoices(id: number): ReadonlyMap<string, Choice> {
  // The fallback to an empty array belongs inside the memo. Made in the selector it would be a new
  // array each time and look like a change.
  const results = useDjPoolStore((store) => store.wishlistDownloadData[id]?.candidates);
  return useMemo(
    () =>
      new Map(
        (results ?? []).flatMap(({ poolSlug, poolDisplayName: poolName, variants }) =>
          variants.map((variant) => [variantKey(poolSlug, variant), { poolSlug, poolName, variant }] as const),
        ),
      ),
    [results],
  );
}
