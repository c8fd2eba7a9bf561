/*
 * Asks for the tracks of one genre and shows them in a dialog, with states for loading, failure
 * and an empty list. It is open as long as it is mounted, so the parent closes it by unmounting it
 * in onClose. The answer is narrowed to exact matches before it is cached, so the number in the
 * title and the rows agree.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import type { SerializedTrack } from '../../common/library';
import { ReadFailure } from '../kit/answers/read-failure';
import { askMain } from '../kit/ask-main';
import { BaseTable } from '../kit/table/base-table';
import type { TableColumn } from '../kit/table/columns';
import { type Text, useText } from '../locales/use-text';
import { analytics } from '../services/analytics';

/** Lists the tracks of a genre. */
export function GenreTracksDialog({ genre, onClose }: { genre: string; onClose: () => void }) {
  const text = useText();
  // Each genre has its own cache entry. The filter compares whole names with their capitals: for
  // 'Rock', a track with ['Rock', 'Pop'] stays, while one with ['rock'] or without tags goes.
  const {
    data: tracks,
    error,
    refetch,
  } = useQuery({
    queryKey: ['tracks', 'by-genre', genre],
    // Those that write it with other capitals are another variation.
    queryFn: async () => (await askMain('track:getByGenre', genre)).filter(({ tags }) => tags?.genre?.includes(genre)),
  });
  const columns = useMemo(() => buildColumns(text), [text]);
  // Runs on mount alone, which stands for one opening because GenreTable mounts the dialog anew
  // each time.
  useEffect(() => analytics.logTrackPreviewOpened(), []);

  // A failed refetch leaves the earlier tracks in place, so the failure and the table can stand
  // together; the spinner is for having neither.
  return (
    <Dialog open fullWidth maxWidth="md" onClose={onClose}>
      <DialogTitle>
        {text('genres.tracks.title', { genre })} {tracks && text('genres.tracks.count', { count: tracks.length })}
      </DialogTitle>
      <DialogContent sx={{ display: 'flex', flexDirection: 'column', height: 500, padding: 0 }}>
        {error && <ReadFailure message={text('genres.tracks.failed')} error={error} onRetry={refetch} />}
        {!tracks && !error && <CircularProgress sx={{ margin: 'auto' }} />}
        {tracks && (
          <BaseTable
            id="genre-tracks"
            data={tracks}
            columns={columns}
            fixedRowHeight={60}
            emptyStateMessage={text('genres.tracks.none')}
          />
        )}
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={onClose}>
          {text('close')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}

function buildColumns(text: Text): TableColumn<SerializedTrack>[] {
  // The || below takes empty text as unknown too: an artist list of [] joins to nothing and shows
  // this instead.
  const unknown = text('unknown-tag');
  return [
    { id: 'title', header: text('title'), size: 210, value: ({ tags }) => tags?.title || unknown },
    { id: 'artist', header: text('artist'), size: 175, value: ({ tags }) => tags?.artist?.join(', ') || unknown },
    { id: 'album', header: text('album'), size: 175, value: ({ tags }) => tags?.album || unknown },
    {
      id: 'genres',
      header: text('genres'),
      size: 140,
      // Needs no fallback, as the query lets through only tracks that have the genre.
      value: ({ tags }) => tags?.genre?.join(', '),
      cell: ({ tags }) =>
        tags?.genre?.map((genre) => <Chip key={genre} size="small" label={genre} sx={{ marginInlineEnd: 0.5 }} />),
    },
  ];
}
