/*
 * Lays out a pool's versions under the songs that they belong to, each as a chip with its download
 * and, where it has one, its preview. The versions are grouped first, then cut to the leading
 * songs until the user asks for the rest. A preview that a song's versions share is drawn once for
 * the group, beside the song's name if names are shown and before the chips if not.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { useText } from '../../locales/use-text';
import type { PoolResultProps } from './pool-result';
import { PreviewButton } from './preview-button';
import { useVariantDownload } from './use-variant-download';
import { VariantChip } from './variant-chip';
import { groupVariantsByTrack, isAnotherTrack, previewKey, sharedPreview } from './variant-groups';

/** More of them push the next pool out of sight. The wanted song stands first. */
const MOST_TRACKS = 3;

/** The versions that a pool has, by song. */
export function VariantList(props: PoolResultProps) {
  const { surfaceId, result, artist, title, cache, compactVariants = false, onRefresh } = props;
  const { poolSlug: slug } = result;
  const text = useText();
  const { statusOf, download } = useVariantDownload(props);
  const groups = groupVariantsByTrack(result.variants);
  // Judged on all groups, not just the shown ones. A single group that matches the wanted artist
  // and title, apart from case and outer blanks, needs no name.
  const areNamesShown = isAnotherTrack(groups, { artist, title });
  const [isWhole, setIsWhole] = useState(false);
  const shownGroups = isWhole ? groups : groups.slice(0, MOST_TRACKS);
  // With 5 songs, 3 are shown and the button offers 2 more. Once it is pressed, or with 3 songs or
  // fewer, this is 0 and the button is gone.
  const hiddenCount = groups.length - shownGroups.length;
  // The surface id in playerId keeps the same version in two panels apart, so only the button that
  // was pressed shows as playing.
  const preview = (variant: PoolSearchVariant) => (
    <PreviewButton
      playerId={`${surfaceId}:${variant.id}`}
      slug={slug}
      variant={variant}
      wanted={{ artist, title }}
      onExpired={onRefresh}
    />
  );

  return (
    <Stack spacing={compactVariants ? 0.75 : 1.5}>
      {shownGroups.map((group) => {
        // Versions with previews A, A and none share A, so no chip gets a button. With A and B
        // this is undefined and each of the two chips gets its own.
        const shared = sharedPreview(group);
        return (
          <div key={group.key}>
            {areNamesShown && (
              <Stack direction="row" spacing={0.5} sx={{ alignItems: 'center', minHeight: 30 }}>
                {shared && preview(shared)}
                <Typography variant="caption" sx={{ overflowWrap: 'anywhere' }}>
                  {text('pools.track', { artist: group.artist, title: group.title })}
                </Typography>
              </Stack>
            )}
            <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: compactVariants ? 0.75 : 1 }}>
              {!areNamesShown && shared && preview(shared)}
              {group.variants.map((variant) => (
                <VariantChip
                  key={variant.id}
                  slug={slug}
                  variant={variant}
                  status={statusOf(variant, cache)}
                  preview={!shared && previewKey(variant) ? preview(variant) : undefined}
                  onDownload={() => void download(variant)}
                />
              ))}
            </Box>
          </div>
        );
      })}
      {hiddenCount > 0 && (
        <Button size="small" onClick={() => setIsWhole(true)} sx={{ alignSelf: 'flex-start' }}>
          {text('pools.more-tracks', { count: hiddenCount })}
        </Button>
      )}
    </Stack>
  );
}
