/*
 * Connects the general pool download panel to one song of the playlist store. The panel reports
 * loading, results, errors and the status of each variant through callbacks, these write to the
 * store under the song's id, and the stored data comes back in as the panel's cache.
 */
import { PoolDownloadPanel } from '../../dj-pools/download-panel/pool-download-panel';
import { takeInDownload } from '../matching/take-in-download';
import { creditOf, type UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';

/**
 * Taken once when the module loads, without subscribing. New data reaches the panel through the
 * track it is given.
 */
const {
  setTrackDownloadLoading,
  setTrackDownloadResult,
  setTrackDownloadError,
  setTrackDownloadStatus,
  clearTrackDownload,
} = usePlaylistStore.getState();

/** Finds a song in the user's record pools. What was found stays with the song, also when the panel is closed. */
export function TrackDownloadPanel({ track }: { track: UniversalPlaylistTrack }) {
  // The callbacks close over this id, so an answer that comes late is still filed under the song
  // that asked for it.
  const { id, name, downloadData } = track;
  return (
    <PoolDownloadPanel
      surfaceId={`playlist-track:${id}`}
      compactVariants
      artist={creditOf(track)}
      title={name}
      cache={downloadData}
      onLoadingStart={() => setTrackDownloadLoading(id)}
      onLoadingComplete={(results) => setTrackDownloadResult(id, results)}
      onLoadingError={(message) => setTrackDownloadError(id, message)}
      onVariantDownloadStatusChange={(variantKey, status) => setTrackDownloadStatus(id, variantKey, status)}
      onClearCache={() => clearTrackDownload(id)}
      onDownloadComplete={(_variant, download) =>
        takeInDownload(id, download).catch((error) => console.error('The downloaded file was not taken in:', error))
      }
    />
  );
}
