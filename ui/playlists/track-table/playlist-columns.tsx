/*
 * Builds the column definitions for the table of a playlist's songs. Each column reads from a row
 * made of id, place and track: a value function gives the plain value, and a cell function draws
 * it where text is not enough. Clicks on searching, wishing and removing go out through the
 * actions passed in. The match column and the match badge share one calculation, so number and
 * colour agree.
 */
import { toCamelotKey } from '../../../common/camelot';
import { CellButton } from '../../kit/table/cell-button';
import { CellIcon } from '../../kit/table/cell-icon';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import type { Text } from '../../locales/use-text';
import { creditOf, type UniversalPlaylistTrack } from '../playlist';
import type { PlaylistTrackMetadata } from '../to-wishlist/wishlist-entries';
import { DjCityTrackActions } from './djcity-track-actions';
import { matchBadge } from './match-badge';
import { TrackMatchCell } from './track-match-cell';

/** A song at its place in the playlist, from 1. */
export interface PlaylistRow {
  id: string;
  /**
   * Belongs to the playlist's own order, so it stays with the song when the table is sorted by
   * another column.
   */
  place: number;
  track: UniversalPlaylistTrack;
}

interface ColumnActions {
  text: Text;
  onAddToWishlist: (track: UniversalPlaylistTrack) => void;
  onSearch: (track: UniversalPlaylistTrack) => void;
  onRemove: (trackId: string) => void;
  /** Given for songs of DJ City. */
  djCityMetadata?: PlaylistTrackMetadata;
}

/**
 * Turns a fraction into a whole percentage: 0.734 becomes 73 and 0 stays 0. Null and undefined
 * both become undefined, so an unknown share is not mistaken for zero.
 */
const percent = (share: number | null | undefined) => (typeof share === 'number' ? Math.round(share * 100) : undefined);

/** Genres so broad that they say little. As a rule a better one stands beside them. */
const BROAD_GENRES = ['Funk / Soul', 'Stage & Screen', 'Folk, World, & Country', "Children's", 'Non-Music'];

/** The one genre that tells most of a song. */
const genreForDisplay = (genres: readonly string[] | undefined): string | undefined =>
  genres?.find((genre) => !BROAD_GENRES.includes(genre)) ?? genres?.[0];

/**
 * The result depends only on the actions, so a caller can keep it until one of them changes. The
 * DJ City column is there only if its metadata is given.
 */
export function playlistColumns(actions: ColumnActions): TableColumn<PlaylistRow>[] {
  const { text, onAddToWishlist, onSearch, onRemove, djCityMetadata } = actions;
  // Shared shape of the plain number columns: aligned to the end, compared as numbers and read
  // from the track by the given function. Rounding belongs in that function, so that the value is
  // already the rounded one.
  const number = (
    id: string,
    header: string,
    size: number,
    read: (track: UniversalPlaylistTrack) => number | null | undefined,
  ): TableColumn<PlaylistRow> => ({
    id,
    header,
    size,
    align: 'end',
    sort: compareNumeric,
    value: ({ track }) => read(track),
  });

  return [
    {
      ...CONTROL_COLUMN,
      id: 'expansion',
      size: 36,
      pinned: 'left',
      // Whether a row is open is known to the table, which passes the state and the switch to the
      // cell. The expanded attribute also drives the style that turns the icon by 90 degrees.
      cell: (_row, { isExpanded, toggleExpanded }) => (
        <CellButton
          title={text(isExpanded ? 'playlist.collapse-row' : 'playlist.expand-row')}
          aria-expanded={isExpanded}
          onClick={toggleExpanded}
        >
          <CellIcon name="more" />
        </CellButton>
      ),
    },
    {
      id: 'order',
      header: '#',
      size: 46,
      pinned: 'left',
      enableResizing: false,
      align: 'end',
      sort: compareNumeric,
      value: ({ place }) => place,
      // The class is what the table's styles use to set the number in a monospaced font.
      cell: ({ place }) => <b className="place">{place}</b>,
    },
    { id: 'title', header: text('title'), size: 204, minSize: 120, value: ({ track }) => track.name },
    {
      id: 'artists',
      header: text('playlist.artists'),
      size: 190,
      minSize: 100,
      // An empty credit falls back to the words for an unknown artist, so the column has text for
      // such songs too.
      value: ({ track }) => creditOf(track) || text('unknown-artist'),
    },
    number('popularity', text('playlist.popularity'), 84, ({ popularity }) => popularity),
    number('bpm', text('bpm'), 60, ({ bpm }) => bpm && Math.round(bpm)),
    {
      id: 'key',
      header: text('key'),
      size: 56,
      // For its French head.
      minSize: 70,
      sort: compareCamelotKeys,
      // The value is converted to Camelot notation because the comparison expects it. The cell
      // below gives the badge the song's key as stored.
      value: ({ track }) => toCamelotKey(track.key),
      cell: ({ track: { key } }) => (key ? <CamelotKeyBadge value={key} /> : '-'),
    },
    number('energy', text('energy'), 66, ({ energy }) => percent(energy)),
    number('danceability', text('playlist.dance'), 62, ({ danceability }) => percent(danceability)),
    { id: 'genre', header: text('genre'), size: 100, value: ({ track }) => genreForDisplay(track.genres) },
    number('year', text('year'), 58, ({ releaseYear }) => releaseYear),
    {
      id: 'matches',
      header: text('playlist.matches'),
      size: 80,
      pinned: 'right',
      enableResizing: false,
      align: 'center',
      sort: compareNumeric,
      // Songs without files have no count and become 0, whether searched or not. Otherwise it is
      // the number of selected files, or of all files if none is selected: two selected out of
      // three give 2.
      value: ({ track }) => matchBadge(track).count ?? 0,
      cell: ({ track }) => <TrackMatchCell track={track} onAddToWishlist={onAddToWishlist} onSearch={onSearch} />,
    },
    ...(djCityMetadata
      ? [
          {
            ...CONTROL_COLUMN,
            id: 'djcity-actions',
            header: text('dj-city'),
            size: 96,
            pinned: 'right',
            disableHide: false,
            align: 'center',
            // The metadata is looked up by the song's id. A song that is not in the map gives
            // undefined, which the cell shows as a dash.
            cell: ({ track }) => <DjCityTrackActions track={track} metadata={djCityMetadata.get(track.id)} />,
          } satisfies TableColumn<PlaylistRow>,
        ]
      : []),
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 52,
      pinned: 'right',
      // Removal needs only the row's id, which is the track's own, so it does not depend on how
      // the table is sorted at the moment.
      cell: ({ id }) => (
        <CellButton title={text('playlist.remove')} onClick={() => onRemove(id)}>
          <CellIcon name="close" />
        </CellButton>
      ),
    },
  ];
}
