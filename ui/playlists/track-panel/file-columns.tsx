/*
 * Defines the table columns for library files: their tags in one list, and the file name as a
 * column of its own. Each column reads its value from the file, and the headers come from the text
 * function, so the columns must be built again when that changes.
 */
import { toCamelotKey } from '../../../common/camelot';
import type { SerializedTrack } from '../../../common/library';
import type { TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import { fileNameFromPath } from '../../kit/values/file-path';
import type { Text } from '../../locales/use-text';

/** What tells files of the library apart that a search has found. */
export function fileColumns<File extends SerializedTrack>(text: Text): TableColumn<File>[] {
  // Uses || so that an empty tag reads as unknown too, not just an absent one.
  const unknown = (value: string | undefined) => value || text('unknown-tag');
  return [
    { id: 'title', header: text('title'), size: 180, minSize: 120, value: ({ tags }) => unknown(tags?.title) },
    {
      id: 'artist',
      header: text('artist'),
      size: 130,
      minSize: 100,
      // An empty list of artists joins to empty text and so ends as unknown.
      value: ({ tags }) => unknown(tags?.artist?.join(', ')),
    },
    { id: 'album', header: text('album'), size: 120, value: ({ tags }) => tags?.album },
    { id: 'genre', header: text('genre'), size: 90, value: ({ tags }) => tags?.genre?.join(', ') },
    { id: 'bpm', header: text('bpm'), size: 60, align: 'end', sort: compareNumeric, value: ({ tags }) => tags?.bpm },
    {
      id: 'key',
      header: text('key'),
      size: 60,
      // For its French head.
      minSize: 70,
      sort: compareCamelotKeys,
      // The value is the key in Camelot form, while the cell passes the tag on as it is.
      value: ({ tags }) => toCamelotKey(tags?.key),
      cell: ({ tags }) => (tags?.key ? <CamelotKeyBadge value={tags.key} /> : '-'),
    },
  ];
}

/**
 * Stands apart from the others so that a table can choose whether and where to put it.
 */
export const fileNameColumn = <File extends SerializedTrack>(text: Text): TableColumn<File> => ({
  id: 'fileName',
  header: text('matches.file-name'),
  size: 150,
  value: ({ filePath }) => fileNameFromPath(filePath),
});
