/*
 * Builds the columns for the table of deleted files, from the preview button on the left to the
 * row's actions on the right. Playing goes straight to the media player through playDeletedCopy,
 * and opening a folder goes through askMain, while restoring is handed back to the caller by
 * onRestore. Title and artist are there but hidden at first.
 */
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import RestoreRounded from '@mui/icons-material/RestoreRounded';
import Chip from '@mui/material/Chip';
import type { DeletedFileItem } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { CellButton } from '../../kit/table/cell-button';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { getDirectory } from '../../kit/values/file-path';
import { formatDate } from '../../kit/values/format-date';
import { explainFailure } from '../../locales/explain-failure';
import type { Text } from '../../locales/use-text';
import { TrackPreviewCell } from '../../player/track-preview-cell';
import { playDeletedCopy, playerIdOf } from './deleted-copy';

interface DeletedTrackTable {
  text: Text;
  onRestore: (id: number) => void;
}

export function buildDeletedTrackColumns({ text, onRestore }: DeletedTrackTable): TableColumn<DeletedFileItem>[] {
  // Catches its own failure and turns it into a notice, which is why the click handler can drop
  // the promise with void.
  const openFolder = (path: string) =>
    askMain('track:openInExplorer', path).catch((error) =>
      showNotice(text('deleted-tracks.open-failed', { message: explainFailure(error, text) }), 'error'),
    );

  return [
    {
      ...CONTROL_COLUMN,
      id: 'preview',
      size: 50,
      pinned: 'left',
      // The id must be made by playerIdOf, as in playDeletedCopy, so that it equals the id of the
      // track the player holds: file 7 is 'deleted-7' in both.
      cell: (file) => (
        <TrackPreviewCell
          track={{ id: playerIdOf(file.id), isVolumeOffline: !file.isVolumeAvailable }}
          onPlay={() => playDeletedCopy(file)}
        />
      ),
    },
    {
      id: 'filename',
      header: text('filename'),
      size: 250,
      minSize: 120,
      // Uses || so that an empty name also falls back; the cell repeats the fallback, which keeps
      // value and shown text alike.
      value: ({ filename }) => filename || text('unknown-tag'),
      cell: ({ filename, originalPath }) => <span title={originalPath}>{filename || text('unknown-tag')}</span>,
    },
    {
      id: 'originalPath',
      header: text('deleted-tracks.original-path'),
      size: 300,
      minSize: 120,
      // The folder alone, as the name has its own column; the full path is in that column's
      // tooltip.
      value: ({ originalPath }) => getDirectory(originalPath),
    },
    {
      id: 'deletedAt',
      header: text('deleted-tracks.deleted-on'),
      size: 150,
      // Moments written this way stand in the order of their texts.
      value: ({ deletedAt }) => deletedAt,
      cell: ({ deletedAt }) => formatDate(deletedAt),
    },
    {
      id: 'deletionSource',
      header: text('deleted-tracks.deletion-source'),
      size: 150,
      value: ({ deletionSource }) => deletionSource,
      // Whatever is not 'my_music' is labelled as duplicates, so a further source would need a
      // branch of its own.
      cell: ({ deletionSource }) =>
        deletionSource === 'my_music' ? (
          <Chip size="small" color="primary" variant="light" label={text('my-music')} />
        ) : (
          <Chip size="small" color="warning" variant="light" label={text('deleted-tracks.duplicates')} />
        ),
    },
    { id: 'title', header: text('title'), size: 200, defaultVisible: false, value: ({ title }) => title },
    { id: 'artist', header: text('artist'), size: 200, defaultVisible: false, value: ({ artist }) => artist },
    {
      id: 'actions',
      header: text('deleted-tracks.actions'),
      size: 120,
      pinned: 'right',
      disableHide: true,
      cell: ({ id, deletedPath }) => (
        <>
          <CellButton title={text('deleted-tracks.open')} onClick={() => void openFolder(deletedPath)}>
            <FolderOpenRounded className="cell-icon" />
          </CellButton>
          <CellButton title={text('restore.one')} onClick={() => onRestore(id)}>
            <RestoreRounded className="cell-icon" color="primary" />
          </CellButton>
        </>
      ),
    },
  ];
}
