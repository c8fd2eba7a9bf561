/**
 * English texts for the player: labels of its controls and the messages for a track that cannot be
 * played. Two of these messages need a value for {file}; the ones about a missing file or drive
 * take none.
 */
export default {
  play: 'Play',
  pause: 'Pause',
  mute: 'Mute',
  unmute: 'Unmute',
  volume: 'Volume',
  playhead: 'Position in the track',
  'track-actions': 'Track actions',
  'close-player': 'Close the player',
  'file-missing': 'File missing',
  'drive-not-found': 'Drive not found or not plugged in',
  'cannot-play-format': 'Harbenlow cannot play this kind of file: {file}',
  'cannot-play-file': 'This file could not be opened: {file}',
};
