/*
 * Draws the play button of a table row and picks its action from where the row's track stands in
 * the player's store. An offline drive or a missing file ends the drawing early with an icon that
 * cannot be played. Otherwise the store's state is reduced to one word, which decides the icon,
 * the label and the click.
 */
import { CellButton } from '../kit/table/cell-button';
import { CellIcon } from '../kit/table/cell-icon';
import { useText } from '../locales/use-text';
import { useMediaPlayerStore } from './media-player-store';

interface PreviewableTrack {
  id: number | string;
  isMissing?: boolean;
  isVolumeOffline?: boolean;
}

interface TrackPreviewCellProps<Track> {
  track: Track;
  /** Starts a track that is not in the player. */
  onPlay: (track: Track) => void;
  /** In a table, its row takes the keys. */
  tabIndex?: 0 | -1;
}

/** Plays and pauses the track of a row. One stands in every row, so it is made of plain elements. */
export function TrackPreviewCell<Track extends PreviewableTrack>(props: TrackPreviewCellProps<Track>) {
  const { track, onPlay, tabIndex = -1 } = props;
  const text = useText();
  // The comparisons below are strict, so a numeric 7 has to become '7' first.
  const id = String(track.id);
  // Because the result is a plain word, a change in the store redraws only the rows whose word
  // changes, not the whole table. Loading is asked first and wins over a track that is already
  // current.
  const state = useMediaPlayerStore(({ currentTrack, loadingTrack, isPlaying }) => {
    if (loadingTrack?.id === id) return 'loading';
    if (currentTrack?.id === id) return isPlaying ? 'playing' : 'paused';
    return 'elsewhere';
  });

  // Stands before the check for a missing file, so a track with both flags shows the drive as the
  // cause.
  if (track.isVolumeOffline) {
    return (
      <span role="img" className="cell-warning" title={text('drive-not-found')}>
        <CellIcon name="warning" />
      </span>
    );
  }
  if (track.isMissing) {
    return (
      <CellButton disabled title={text('file-missing')}>
        <CellIcon name="missing" />
      </CellButton>
    );
  }

  const onClick = () => {
    const { pause, play, show } = useMediaPlayerStore.getState();
    // `state` is the word of the last drawing, so pausing here cannot make the branch for 'paused'
    // start the music again in the same click.
    if (state === 'playing') pause();
    if (state === 'elsewhere') onPlay(track);
    if (state === 'paused') {
      show();
      play();
    }
  };
  const canPause = state === 'playing' || state === 'loading';
  return (
    <button
      type="button"
      className="cell-button"
      tabIndex={tabIndex}
      aria-busy={state === 'loading'}
      data-active={state !== 'elsewhere' || undefined}
      aria-label={text(canPause ? 'pause' : 'play')}
      onClick={onClick}
    >
      <CellIcon name={canPause ? 'pause' : 'play'} />
    </button>
  );
}
