/*
 * Defines the columns of the track table: how a track is turned into a sortable value, and what
 * its cell shows. Where the two differ, the value stays raw, such as a number or a moment in time,
 * and the cell formats it. Tags that a suggestion may improve are wrapped so that their cell can
 * also offer it for review. A hidden helper text feeds the search, and clicks and hovers go to the
 * caller together with the element they happened on.
 */
import type { ReactNode } from 'react';
import { toCamelotKey } from '../../../common/camelot';
import type { SerializedTrack } from '../../../common/library';
import { CellIcon } from '../../kit/table/cell-icon';
import { CONTROL_COLUMN, createSearchHelperColumn, type TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import { fileNameFromPath, getDirectory } from '../../kit/values/file-path';
import { formatDate } from '../../kit/values/format-date';
import { formatDuration, formatFileSize, formatSampleRate, ratingStars } from '../../kit/values/format-track';
import type { Text } from '../../locales/use-text';
import { TrackPreviewCell } from '../../player/track-preview-cell';
import { SuggestionCell } from '../../tag-suggestions/review/suggestion-cell';
import type { SuggestedField } from '../../tag-suggestions/suggested-field';
import { playLibraryTrack } from '../tracks/player-track';

interface MyMusicTable {
  text: Text;
  /**
   * The element lets the caller place something beside it, here as in the callbacks below.
   */
  onColorClick: (track: SerializedTrack, swatch: HTMLElement) => void;
  /** The pointer has come onto the number of a track's crates, or left it. */
  onCratesEnter: (track: SerializedTrack, badge: HTMLElement) => void;
  onCratesLeave: () => void;
  onReviewSuggestion: (track: SerializedTrack, field: SuggestedField, dot: HTMLElement) => void;
}

/**
 * Headers are translated while the columns are built, and the cells hold on to the callbacks given
 * here, so a change of language or of a callback needs a new set.
 */
export function buildMyMusicColumns({
  text,
  onColorClick,
  onCratesEnter,
  onCratesLeave,
  onReviewSuggestion,
}: MyMusicTable): TableColumn<SerializedTrack>[] {
  // Wraps a column so that its cell sits inside a SuggestionCell. The column id doubles as the
  // name of the suggested field, which is why its type is narrowed.
  const suggestible = (column: SuggestibleColumn): TableColumn<SerializedTrack> => ({
    ...column,
    // A cell of its own comes first, then the plain value, then a dash. A track without genre
    // shows a dash, while one without artist shows the unknown text, as that value already has a
    // fallback.
    cell: (track, row) => (
      <SuggestionCell
        text={text}
        trackId={track.id}
        field={column.id}
        isOffline={track.isVolumeOffline}
        onReview={(dot) => onReviewSuggestion(track, column.id, dot)}
      >
        {column.cell ? column.cell(track, row) : column.value?.(track) || '-'}
      </SuggestionCell>
    ),
  });

  return [
    createSearchHelperColumn(searchText),
    {
      ...CONTROL_COLUMN,
      id: 'preview',
      size: 50,
      align: 'center',
      pinned: 'left',
      cell: (track) => <TrackPreviewCell track={track} onPlay={playLibraryTrack} />,
    },
    {
      ...CONTROL_COLUMN,
      id: 'color',
      size: 44,
      align: 'center',
      pinned: 'left',
      // Out of the tab order, so that moving by keyboard does not stop at a swatch in every row.
      // Without a colour the inline style sets nothing and the class decides the look.
      cell: (track) => (
        <button
          type="button"
          className="swatch"
          tabIndex={-1}
          aria-label={text('track-color')}
          style={{ backgroundColor: track.tags?.color }}
          onClick={(event) => onColorClick(track, event.currentTarget)}
        />
      ),
    },
    {
      id: 'title',
      header: text('title'),
      size: 250,
      minSize: 120,
      // An empty title counts as missing too, and such tracks sort under the text that stands in
      // for it.
      value: ({ tags }) => tags?.title || text('unknown-tag'),
    },
    suggestible({
      id: 'artist',
      header: text('artist'),
      size: 200,
      minSize: 80,
      // No artist and an empty list of artists end the same way, since joining an empty list gives
      // an empty string.
      value: ({ tags }) => tags?.artist?.join(', ') || text('unknown-tag'),
    }),
    suggestible({ id: 'album', header: text('album'), size: 200, minSize: 80, value: ({ tags }) => tags?.album }),
    suggestible({
      id: 'genre',
      header: text('genre'),
      size: 120,
      minSize: 80,
      value: ({ tags }) => tags?.genre?.join(', '),
    }),
    {
      id: 'playCount',
      header: text('plays'),
      size: 86,
      align: 'center',
      sort: compareNumeric,
      // Tracks without a play count sort together with those at 0.
      value: ({ tags }) => tags?.playCount ?? 0,
      cell: ({ tags }) => tags?.playCount || dimmed(0),
    },
    { id: 'bpm', header: text('bpm'), align: 'end', sort: compareNumeric, value: ({ tags }) => tags?.bpm || undefined },
    {
      id: 'key',
      header: text('key'),
      sort: compareCamelotKeys,
      // Sorts by the Camelot code, whatever notation the tag holds. A key that yields no code
      // becomes undefined, and its cell shows a dash.
      value: ({ tags }) => toCamelotKey(tags?.key) || undefined,
      cell: ({ tags }) => {
        const code = toCamelotKey(tags?.key);
        return code ? <CamelotKeyBadge value={code} /> : '-';
      },
    },
    {
      id: 'cues',
      header: text('cues'),
      size: 70,
      align: 'center',
      sort: compareNumeric,
      value: ({ cueCount }) => cueCount,
      // A count of 0 is falsy and so falls through to the dimmed figure, while the value above
      // stays a plain 0 for sorting.
      cell: ({ cueCount }) => cueCount || dimmed(0),
    },
    {
      id: 'loops',
      header: text('loops'),
      size: 80,
      align: 'center',
      sort: compareNumeric,
      value: ({ loopCount }) => loopCount,
      cell: ({ loopCount }) => loopCount || dimmed(0),
    },
    {
      id: 'inCrates',
      header: text('crates'),
      align: 'center',
      sort: compareNumeric,
      value: ({ crateCount }) => crateCount,
      // Tracks in no crate get a dash without pointer handlers, so the caller is not told of them.
      // The badge reports both entering and leaving, and leaving names no track.
      cell: (track) =>
        track.crateCount === 0 ? (
          dimmed('-')
        ) : (
          <span
            className="badge"
            onPointerEnter={({ currentTarget }) => onCratesEnter(track, currentTarget)}
            onPointerLeave={onCratesLeave}
          >
            {track.crateCount}
          </span>
        ),
    },
    suggestible({
      id: 'year',
      header: text('year'),
      align: 'end',
      sort: compareNumeric,
      // A year of 0 is treated as no year, so it shows as a dash instead of a number.
      value: ({ tags }) => tags?.year || undefined,
    }),
    suggestible({
      id: 'rating',
      header: text('rating'),
      // Five stars and the dot of a suggestion.
      size: 118,
      minSize: 118,
      sort: compareNumeric,
      // Unrated tracks count as 0 and sort next to the lowest ratings, though their cell shows a
      // dash instead of stars.
      value: ({ tags }) => tags?.rating ?? 0,
      cell: ({ tags }) => (tags?.rating ? <span className="stars">{ratingStars(tags.rating)}</span> : dimmed('-')),
    }),
    {
      id: 'createdAt',
      header: text('added-on'),
      size: 140,
      minSize: 100,
      sort: compareNumeric,
      // Sorting goes by the moment, not by the formatted date, whose text need not follow the
      // order of time.
      value: ({ createdAt }) => momentOf(createdAt),
      cell: ({ createdAt }) => formatDate(createdAt),
    },
    {
      id: 'metadataUpdatedAt',
      header: text('last-updated'),
      size: 140,
      minSize: 100,
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ metadataUpdatedAt }) => momentOf(metadataUpdatedAt),
      cell: ({ metadataUpdatedAt }) => formatDate(metadataUpdatedAt),
    },
    {
      id: 'duration',
      header: text('duration'),
      size: 100,
      align: 'end',
      defaultVisible: false,
      sort: compareNumeric,
      // Stays a bare number for sorting. The readable form is made in the cell, also for a missing
      // duration.
      value: ({ tags }) => tags?.duration,
      cell: ({ tags }) => formatDuration(tags?.duration),
    },
    {
      id: 'lastPlayedAtGig',
      header: text('last-played-on'),
      size: 140,
      minSize: 100,
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ lastPlayedAtGig }) => momentOf(lastPlayedAtGig),
      cell: ({ lastPlayedAtGig }) => formatDate(lastPlayedAtGig),
    },
    {
      id: 'fileSize',
      header: text('file-size'),
      size: 100,
      align: 'end',
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ tags }) => tags?.fileSize,
      cell: ({ tags }) => formatFileSize(tags?.fileSize, text),
    },
    {
      id: 'bitrate',
      header: text('bitrate'),
      size: 100,
      align: 'end',
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ tags }) => tags?.bitrate,
      // The unit is added in the cell alone, so that the value remains a number: 320 shows as 320
      // kbps, while a missing bitrate or 0 shows as a dash.
      cell: ({ tags }) => (tags?.bitrate ? `${tags.bitrate} kbps` : '-'),
    },
    {
      id: 'filename',
      header: text('filename'),
      size: 250,
      minSize: 100,
      value: ({ filePath }) => fileNameFromPath(filePath),
    },
    {
      id: 'directory',
      header: text('directory'),
      size: 300,
      minSize: 120,
      // The path by itself, so the warning for an offline drive has no influence on the order.
      value: ({ filePath }) => getDirectory(filePath),
      // The icon says nothing in words, so the wrapper carries the role of an image and a title
      // for it.
      cell: ({ filePath, isVolumeOffline }) => (
        <>
          {isVolumeOffline && (
            <span role="img" title={text('drive-not-found')}>
              <CellIcon name="warning" />{' '}
            </span>
          )}
          {getDirectory(filePath)}
        </>
      ),
    },
    {
      id: 'comment',
      header: text('comment'),
      size: 200,
      minSize: 80,
      defaultVisible: false,
      value: ({ tags }) => tags?.comment,
    },
    {
      id: 'composer',
      header: text('composer'),
      size: 180,
      minSize: 80,
      defaultVisible: false,
      value: ({ tags }) => tags?.composer?.join(', '),
    },
    {
      id: 'grouping',
      header: text('grouping'),
      size: 150,
      minSize: 80,
      defaultVisible: false,
      value: ({ tags }) => tags?.grouping,
    },
    {
      id: 'label',
      header: text('label'),
      size: 150,
      minSize: 80,
      defaultVisible: false,
      value: ({ tags }) => tags?.label,
    },
    {
      id: 'remixer',
      header: text('remixer'),
      size: 180,
      minSize: 80,
      defaultVisible: false,
      value: ({ tags }) => tags?.remixer?.join(', '),
    },
    {
      id: 'sampleRate',
      header: text('sample-rate'),
      size: 100,
      align: 'end',
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ tags }) => tags?.sampleRate,
      cell: ({ tags }) => formatSampleRate(tags?.sampleRate, text),
    },
    {
      id: 'trackNumber',
      header: text('track-number'),
      align: 'end',
      defaultVisible: false,
      sort: compareNumeric,
      value: ({ tags }) => tags?.trackNumber || undefined,
    },
  ];
}

/** A tag that an online search may know better. */
type SuggestibleColumn = TableColumn<SerializedTrack> & { id: SuggestedField };

/**
 * For cells that have nothing to tell, such as a count of 0, so that the real figures stand out.
 */
const dimmed = (content: ReactNode) => <span className="dimmed">{content}</span>;

/**
 * Gives milliseconds since the epoch, which compareNumeric can put in order: one second after it
 * yields 1000. A missing or empty time gives undefined and not 0, which would stand for a real
 * moment in 1970.
 */
const momentOf = (time: string | null) => (time ? Date.parse(time) : undefined);

/** The search looks for its words in these texts of a track. */
function searchText({ filePath, tags }: SerializedTrack): string {
  // Tags may be missing altogether, hence the empty object. Joining turns undefined parts into
  // empty strings, so a track without tags is still found by its file name and directory, and the
  // word undefined never gets into the text. The unknown text shown in the title and artist cells
  // is not part of it, so searching for that finds no untagged tracks by it.
  const { title, artist, album } = tags ?? {};
  return [title, artist?.join(', '), album, fileNameFromPath(filePath), getDirectory(filePath)].join(' ');
}
