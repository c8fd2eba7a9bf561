/*
 * Offers a play button for a table row and turns a set history track into the shape that the
 * library's player takes.
 */
import type { TrackMetaRow } from '../../../common/played-tracks';
import { CellButton } from '../../kit/table/cell-button';
import { CellIcon } from '../../kit/table/cell-icon';
import { playLibraryTrack } from '../../library/tracks/player-track';
import { useText } from '../../locales/use-text';
import { TrackPreviewCell } from '../../player/track-preview-cell';

/** Plays the track of a row, as soon as it is known where its file is. */
export function SetHistoryPlayButton({ track }: { track: TrackMetaRow | undefined }) {
  const text = useText();
  // A row whose details have not come yet and a track without a path both end up with the disabled
  // button below.
  if (track?.filePath) {
    const { trackId: id, isVolumeOffline } = track;
    return (
      <TrackPreviewCell track={{ id, isVolumeOffline }} onPlay={() => playHistoryTrack(track, track.camelotKey)} />
    );
  }
  return (
    <CellButton disabled title={text('play')}>
      <CellIcon name="play" />
    </CellButton>
  );
}

type PlayableTrack = Pick<TrackMetaRow, 'trackId' | 'title' | 'artist' | 'filePath' | 'durationSec' | 'bpm'>;

/**
 * Null tags become undefined, and the artist goes in whole as the only entry of a list, or as an
 * empty list when there is none. The key is passed separately since PlayableTrack leaves it out.
 */
export function playHistoryTrack(track: PlayableTrack, key: string | null): void {
  const { trackId: id, title, artist, filePath, durationSec, bpm } = track;
  playLibraryTrack({
    id,
    filePath,
    isMissing: false,
    tags: {
      title: title ?? undefined,
      artist: artist ? [artist] : [],
      duration: durationSec ?? undefined,
      bpm: bpm ?? undefined,
      key: key ?? undefined,
    },
  });
}
