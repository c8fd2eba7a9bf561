/*
 * Builds the columns of the preview table: selection with a play button, file, tag, and the value
 * before and after. Where a column has both, value gives the plain text and cell what is drawn.
 * The search helper at the front joins the texts of a row into one string.
 */
import Chip from '@mui/material/Chip';
import { createSearchHelperColumn, type TableColumn } from '../kit/table/columns';
import { createSelectionColumn } from '../kit/table/selection-column';
import { fileNameFromPath, getDirectory } from '../kit/values/file-path';
import { playTrackById } from '../library/tracks/player-track';
import type { Text } from '../locales/use-text';
import { TrackPreviewCell } from '../player/track-preview-cell';
import type { PreviewRow } from './text-tools-store';

/**
 * Headers are translated here and not while drawing, so the columns must be built again when the
 * text function changes.
 */
export function buildPreviewColumns(text: Text): TableColumn<PreviewRow>[] {
  const selection = createSelectionColumn<PreviewRow>(text('text-tools.select'));
  // A missing artist is replaced by a translated placeholder, while a missing title is left out
  // together with its dash: artist "A" without a title gives "A", not "A - ".
  const trackName = ({ trackArtist, trackTitle }: PreviewRow) =>
    [trackArtist || text('unknown-artist'), trackTitle].filter(Boolean).join(' - ');

  // The search string holds the tag's translated name, as the chip shows it, and not its key.
  return [
    createSearchHelperColumn(({ trackTitle, trackArtist, filePath, field, currentValue, newValue }) =>
      [
        trackTitle,
        trackArtist,
        fileNameFromPath(filePath),
        getDirectory(filePath),
        text(field),
        currentValue,
        newValue,
      ].join(' '),
    ),
    {
      ...selection,
      size: 80,
      // Replaces the cell of the spread selection column but still calls it, or the column would
      // lose its own control.
      cell: (change, row) => (
        <>
          {selection.cell?.(change, row)}
          <TrackPreviewCell track={{ id: change.trackId }} onPlay={() => void playTrackById(change.trackId)} />
        </>
      ),
    },
    {
      id: 'filename',
      header: text('filename'),
      size: 250,
      minSize: 200,
      value: ({ filePath }) => fileNameFromPath(filePath),
      cell: (change) => (
        <>
          {fileNameFromPath(change.filePath)}
          <div className="quiet">{trackName(change)}</div>
          <div className="quiet">{getDirectory(change.filePath)}</div>
        </>
      ),
    },
    {
      id: 'field',
      header: text('text-tools.field'),
      size: 75,
      minSize: 120,
      value: ({ field }) => text(field),
      cell: ({ field }) => <Chip size="small" variant="outlined" label={text(field)} />,
    },
    {
      id: 'currentValue',
      header: text('text-tools.current-value'),
      size: 200,
      minSize: 150,
      value: ({ currentValue }) => currentValue,
      cell: ({ currentValue }) => <span className="before">{currentValue}</span>,
    },
    {
      id: 'newValue',
      header: text('text-tools.new-value'),
      size: 200,
      minSize: 150,
      value: ({ newValue }) => newValue,
      // A dash makes it visible that the value would end up empty; value above still gives the
      // empty text.
      cell: ({ newValue }) => <span className="after">{newValue || '-'}</span>,
    },
  ];
}
