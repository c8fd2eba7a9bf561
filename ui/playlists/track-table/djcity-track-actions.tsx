/*
 * Draws a play button and a page button for a song, depending on which metadata it has. Playing
 * goes through the shared media player store, with the address wrapped for the app's own preview
 * scheme. Opening the page goes through the pool store, which supplies the site's home address and
 * is loaded first if it is still empty.
 */
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { openExternalUrl } from '../../kit/open-external-url';
import { CellButton } from '../../kit/table/cell-button';
import { CellIcon } from '../../kit/table/cell-icon';
import { useText } from '../../locales/use-text';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { creditOf, type UniversalPlaylistTrack } from '../playlist';
import type { TrackMetadata } from '../to-wishlist/wishlist-entries';

interface DjCityTrackActionsProps {
  track: UniversalPlaylistTrack;
  metadata: TrackMetadata | undefined;
}

/** Plays what DJ City lets everybody hear of a song, and opens its page there. */
export function DjCityTrackActions({ track, metadata = {} }: DjCityTrackActionsProps) {
  const text = useText();
  // The selector boils the player's state down to a boolean, so a row is drawn anew only when its
  // own answer changes, not at each change in the player.
  const isPlaying = useMediaPlayerStore((player) => player.isPlaying && player.currentTrack?.id === track.id);
  const { previewUrl, djcityRid, trackLengthSec = 0 } = metadata;
  const play = (url: string) =>
    useMediaPlayerStore.getState().playTrack({
      id: track.id,
      title: track.name || text('dj-city.preview'),
      artist: creditOf(track),
      duration: trackLengthSec,
      url: djCityPreviewUrl(url),
    });

  // Either value alone is enough for its own button. A song without metadata falls back to an
  // empty object and gets the dash.
  if (!previewUrl && !djcityRid) return <span className="dimmed">-</span>;
  return (
    <>
      {previewUrl && (
        <CellButton title={text(isPlaying ? 'dj-city.stop' : 'dj-city.play')} onClick={() => play(previewUrl)}>
          <CellIcon name={isPlaying ? 'stop' : 'play'} />
        </CellButton>
      )}
      {djcityRid && (
        <CellButton title={text('dj-city.download')} onClick={() => void openRecord(djcityRid)}>
          <CellIcon name="download" />
        </CellButton>
      )}
    </>
  );
}

/**
 * The address travels as one query value. Unencoded, an "&" in it would end the value early:
 * "a?b=1&c=2" becomes "a%3Fb%3D1%26c%3D2".
 */
const djCityPreviewUrl = (url: string) => `harbenlow://djcity-preview?u=${encodeURIComponent(url)}`;

async function openRecord(id: string | number): Promise<void> {
  const { supportedPools, loadSupportedPools } = useDjPoolStore.getState();
  // Loading happens only when the list is empty, so later clicks skip the wait.
  if (supportedPools.length === 0) await loadSupportedPools();
  // The state is read again because the list taken above is a snapshot from before the loading.
  const pool = useDjPoolStore.getState().supportedPools.find(({ slug }) => slug === 'djcity');
  // The leading slash replaces any path of the home address: from a home page at /home, record 123
  // leads to /records/123. Without such a pool nothing opens.
  if (pool) openExternalUrl(new URL(`/records/${encodeURIComponent(id)}`, pool.recipe.homepageUrl).href);
}
