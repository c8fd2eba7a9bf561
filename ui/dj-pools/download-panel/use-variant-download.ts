/*
 * Downloads a chosen version and passes its status outward as 'downloading', then 'done' or
 * 'error', with a notice to the user at the end. The hook keeps no status itself: statusOf reads
 * it from the cache handed in. Both sides must therefore build the key with variantKey from the
 * same slug and variant.
 */
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { downloadVariant } from '../download-variant';
import { explainPoolFailure } from '../explain-pool-failure';
import { connectedPoolsOf } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import { type TrackDownloadCache, variantKey } from '../track-downloads';
import type { PoolResultProps } from './pool-result';

export function useVariantDownload(props: PoolResultProps) {
  const { result, artist, title, onVariantDownloadStatusChange, onDownloadComplete } = props;
  const { poolSlug: slug, poolDisplayName: displayName } = result;
  const text = useText();

  const download = async (variant: PoolSearchVariant) => {
    const key = variantKey(slug, variant);
    onVariantDownloadStatusChange(key, 'downloading');
    try {
      // Looked up at the time of the press. A pool that is no longer connected is still tried,
      // with just its slug and name.
      const connected = connectedPoolsOf(useDjPoolStore.getState()).find((pool) => pool.slug === slug);
      const answer = await downloadVariant(connected ?? { slug, displayName }, { artist, title }, variant);
      onVariantDownloadStatusChange(key, 'done');
      // A label of blanks trims to an empty string and gets the notice without a version.
      const label = variant.variantLabel.trim();
      const name = variant.title || title;
      showNotice(text(label ? 'pools.downloaded-version' : 'pools.downloaded', { title: name, label }), 'success');
      onDownloadComplete?.(variant, answer);
    } catch (error) {
      onVariantDownloadStatusChange(key, 'error');
      const message = explainPoolFailure(error as Error, text);
      showNotice(text('pools.download-failed', { message }), 'error');
    }
  };
  const statusOf = (variant: PoolSearchVariant, cache: TrackDownloadCache | undefined) =>
    cache?.downloading[variantKey(slug, variant)];
  return { download, statusOf };
}
