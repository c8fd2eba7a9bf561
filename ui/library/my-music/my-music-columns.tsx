import type { ReactNode } from 'react';
import { toCamelotKey } from '../../../common/camelot';
import type { SerializedTrack, TrackTags } from '../../../common/library';
import { fileNameFromPath, getDirectory } from '../../kit/file-path';
import { formatDate } from '../../kit/format-date';
import { keyTextColor } from '../../kit/key-text-color';
import { CellIcon } from '../../kit/table/cell-icon';
import { createSearchHelperColumn, type TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import type { MessageKey } from '../../locales/locale';
import type { useText } from '../../locales/use-text';
import { TrackPreviewCell } from '../../player/track-preview-cell';
import { playLibraryTrack } from '../tracks/player-track';
import { formatDuration, formatFileSize, formatSampleRate, ratingStars } from './format-track';

type Column = TableColumn<SerializedTrack>;
type DateField = 'createdAt' | 'metadataUpdatedAt' | 'lastPlayedAtGig';

const joined = (texts: string[] | undefined) => texts?.join(', ');
const dimmed = (content: ReactNode) => <span className="dimmed">{content}</span>;

export function buildMyMusicColumns(
  text: ReturnType<typeof useText>,
  onColorClick: (track: SerializedTrack, swatch: HTMLElement) => void,
): Column[] {
  const column = (id: string, header: MessageKey, size: number, minSize: number, rest: Partial<Column>): Column => {
    return { id, header: text(header), size, minSize, ...rest };
  };
  const words = (value: (tags: TrackTags) => string | undefined) => ({
    value: ({ tags }: SerializedTrack) => tags && value(tags),
  });
  const figure = (value: (track: SerializedTrack) => number | undefined, rest?: Partial<Column>): Partial<Column> => {
    return { value: (track) => value(track) || undefined, sort: compareNumeric, align: 'end', ...rest };
  };
  /** A count is worth knowing also when it is nothing. */
  const count = (value: (track: SerializedTrack) => number | undefined): Partial<Column> => ({
    value: (track) => value(track) ?? 0,
    cell: (track) => value(track) || dimmed(0),
    sort: compareNumeric,
    align: 'center',
  });
  const date = (id: DateField, header: MessageKey, rest?: Partial<Column>) =>
    column(id, header, 140, 100, {
      value: (track) => (track[id] ? Date.parse(track[id]) : undefined),
      cell: (track) => formatDate(track[id]),
      sort: compareNumeric,
      ...rest,
    });
  const hidden = { defaultVisible: false };
  const fixed = { enableSorting: false, enableResizing: false, disableReOrder: true, disableHide: true };

  return [
    createSearchHelperColumn(searchText),
    { id: 'preview', header: '', size: 50, align: 'center', ...fixed, cell: previewCell },
    {
      id: 'color',
      header: '',
      size: 44,
      align: 'center',
      ...fixed,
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
    column('title', 'title', 250, 120, { value: ({ tags }) => tags?.title || text('unknown-title') }),
    column('artist', 'artist', 200, 80, { value: ({ tags }) => joined(tags?.artist) || text('unknown-title') }),
    column(
      'album',
      'album',
      200,
      80,
      words(({ album }) => album),
    ),
    column(
      'genre',
      'genre',
      120,
      80,
      words(({ genre }) => joined(genre)),
    ),
    column(
      'playCount',
      'plays',
      80,
      50,
      count(({ tags }) => tags?.playCount),
    ),
    column(
      'bpm',
      'bpm',
      80,
      50,
      figure(({ tags }) => tags?.bpm),
    ),
    column('key', 'key', 80, 50, {
      value: ({ tags }) => toCamelotKey(tags?.key) || undefined,
      cell: ({ tags }) => {
        const code = toCamelotKey(tags?.key);
        return code ? <b style={{ color: keyTextColor(code) }}>{code}</b> : '-';
      },
      sort: compareCamelotKeys,
    }),
    column(
      'cues',
      'cues',
      70,
      50,
      count(({ cueCount }) => cueCount),
    ),
    column(
      'loops',
      'loops',
      70,
      50,
      count(({ loopCount }) => loopCount),
    ),
    column('inCrates', 'crates', 80, 50, {
      ...count(({ crateCount }) => crateCount),
      cell: ({ crateCount }) => crateCount || dimmed('-'),
    }),
    column(
      'year',
      'year',
      80,
      50,
      figure(({ tags }) => tags?.year),
    ),
    column('rating', 'rating', 100, 100, {
      value: ({ tags }) => tags?.rating ?? 0,
      cell: ({ tags }) => (tags?.rating ? <span className="stars">{ratingStars(tags.rating)}</span> : dimmed('-')),
      sort: compareNumeric,
    }),
    date('createdAt', 'added-on'),
    date('metadataUpdatedAt', 'last-updated', hidden),
    column('duration', 'duration', 100, 60, {
      ...figure(({ tags }) => tags?.duration),
      cell: ({ tags }) => formatDuration(tags?.duration),
      ...hidden,
    }),
    date('lastPlayedAtGig', 'last-played-on', hidden),
    column('fileSize', 'file-size', 100, 70, {
      ...figure(({ tags }) => tags?.fileSize),
      cell: ({ tags }) => formatFileSize(tags?.fileSize),
      ...hidden,
    }),
    column('bitrate', 'bitrate', 100, 70, {
      ...figure(({ tags }) => tags?.bitrate),
      cell: ({ tags }) => (tags?.bitrate ? `${tags.bitrate} kbps` : '-'),
      ...hidden,
    }),
    column('filename', 'filename', 250, 100, { value: ({ filePath }) => fileNameFromPath(filePath) }),
    column('directory', 'directory', 300, 120, {
      value: ({ filePath }) => getDirectory(filePath),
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
    }),
    column('comment', 'comment', 200, 80, { ...words(({ comment }) => comment), ...hidden }),
    column('composer', 'composer', 180, 80, { ...words(({ composer }) => joined(composer)), ...hidden }),
    column('grouping', 'grouping', 150, 80, { ...words(({ grouping }) => grouping), ...hidden }),
    column('label', 'label', 150, 80, { ...words(({ label }) => label), ...hidden }),
    column('remixer', 'remixer', 180, 80, { ...words(({ remixer }) => joined(remixer)), ...hidden }),
    column('sampleRate', 'sample-rate', 100, 70, {
      ...figure(({ tags }) => tags?.sampleRate),
      cell: ({ tags }) => formatSampleRate(tags?.sampleRate),
      ...hidden,
    }),
    column('trackNumber', 'track-number', 80, 50, { ...figure(({ tags }) => tags?.trackNumber), ...hidden }),
  ];
}

const previewCell = (track: SerializedTrack) => <TrackPreviewCell track={track} onPlay={playLibraryTrack} />;

/** The search looks for its words in these texts of a track. */
function searchText({ filePath, tags }: SerializedTrack): string {
  return [tags?.title, joined(tags?.artist), tags?.album, fileNameFromPath(filePath), getDirectory(filePath)].join(' ');
}
