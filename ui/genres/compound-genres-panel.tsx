/*
 * Lists genres that hold several in one string, and lets the user split or remove them singly, or
 * split all at once. The cases come from the genre store, whose actions edit the tracks and
 * analyse anew, so the list here follows by itself. A single case goes through a question first: a
 * cell button sets it, the dialog explains it, and confirm clears it and runs the action. The
 * button that splits all asks nothing.
 */
import CallSplitRounded from '@mui/icons-material/CallSplitRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useMemo, useState } from 'react';
import type { CompoundGenre } from '../../common/tags';
import { ConfirmDialog } from '../kit/dialogs/confirm-dialog';
import { CellButton } from '../kit/table/cell-button';
import type { TableColumn } from '../kit/table/columns';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { GenrePanel } from './genre-panel';
import { useGenreStore } from './genre-store';
import { GenreTable } from './genre-table';
import { useGenreAction } from './use-genre-action';

/** Several genres written as one. */
export function CompoundGenresPanel() {
  const text = useText();
  const run = useGenreAction();
  const { compoundGenres, isUpdating, splitCompoundGenres } = useGenreStore();
  // Taken at render, so the message and the analytics speak of the number before the split, though
  // the store's list may have been replaced by then.
  const count = compoundGenres.length;
  // Without cases the whole panel goes, its button included.
  if (count === 0) return null;

  async function splitAll() {
    // The store wants the genres as they are written, not their parts.
    const action = splitCompoundGenres(compoundGenres.map(({ original }) => original));
    const isDone = await run(action, 'genres.split-failed', text('genres.split-all.done', { count }));
    if (isDone) analytics.logGenreSplitAll(count);
  }

  return (
    <GenrePanel
      title={text('genres.compoundGenres')}
      summary={text('genres.compound.count', { count })}
      action={
        <Button disabled={isUpdating} onClick={() => void splitAll()}>
          {text('genres.split-all')}
        </Button>
      }
    >
      <Alert severity="info" sx={{ marginBottom: 2 }}>
        <AlertTitle>{text('genres.compound.title')}</AlertTitle>
        {text('genres.compound.explanation')}
      </Alert>
      <CompoundGenres genres={compoundGenres} />
    </GenrePanel>
  );
}

/**
 * GenreTable needs the genre as the id of its row: { original: 'Rock/Pop', parsed: ['Rock', 'Pop']
 * } gets the id 'Rock/Pop'.
 */
type CompoundGenreRow = CompoundGenre & { id: string };

interface Question {
  action: 'split' | 'remove';
  genre: CompoundGenre;
}

function CompoundGenres({ genres }: { genres: CompoundGenre[] }) {
  const text = useText();
  const run = useGenreAction();
  const { isUpdating, removeGenres, splitCompoundGenres } = useGenreStore();
  // The dialog is open as long as there is a question.
  const [question, ask] = useState<Question>();
  // Kept until the list itself changes, since GenreTable derives its ids for the counts anew
  // whenever it gets another array.
  const rows = useMemo(() => genres.map((genre) => ({ ...genre, id: genre.original })), [genres]);

  const columns = useMemo(
    (): TableColumn<CompoundGenreRow>[] => [
      {
        id: 'parts',
        header: text('genres.parts'),
        size: 300,
        // The plain text that goes with the chips of the cell: 'Rock, Pop' for the parts Rock and
        // Pop.
        value: ({ parsed }) => parsed.join(', '),
        cell: ({ parsed }) => <Parts genres={parsed} />,
      },
      {
        id: 'actions',
        header: text('genres.actions'),
        size: 100,
        pinned: 'right',
        disableHide: true,
        // Both buttons only put the question; nothing is edited before the dialog is confirmed.
        // They read isUpdating, which is why the columns depend on it.
        cell: (genre) => (
          <>
            <CellButton
              title={text('genres.split.hint')}
              disabled={isUpdating}
              onClick={() => ask({ action: 'split', genre })}
            >
              <CallSplitRounded className="cell-icon" />
            </CellButton>
            <CellButton
              title={text('genres.remove-compound.hint')}
              disabled={isUpdating}
              onClick={() => ask({ action: 'remove', genre })}
            >
              <DeleteOutlineRounded className="cell-icon" />
            </CellButton>
          </>
        ),
      },
    ],
    [isUpdating, text],
  );

  // Takes the question as an argument, so closing the dialog first does not lose what was asked.
  // The genre is sent as an array of one, since the store's actions take batches.
  async function confirm({ action, genre: { original: genre, parsed } }: Question) {
    ask(undefined);
    // The number of parts, not of genres: 2 for 'Rock/Pop'.
    const count = parsed.length;
    if (action === 'split') {
      const done = text('genres.split.done', { genre, count });
      const isDone = await run(splitCompoundGenres([genre]), 'genres.split-failed', done);
      if (isDone) analytics.logGenreSplit(genre, count);
    } else {
      const done = text('genres.remove-compound.done', { genre });
      const isDone = await run(removeGenres([genre]), 'genres.remove-failed', done);
      if (isDone) analytics.logGenreRemove(genre);
    }
  }

  return (
    <>
      <GenreTable id="compound-genres" header={text('genres.compound')} rows={rows} columns={columns} />
      <ConfirmDialog
        open={question !== undefined}
        title={text(question?.action === 'split' ? 'genres.split.title' : 'genres.remove-compound.title')}
        content={question && <Consequences {...question} />}
        confirmLabel={text(question?.action === 'split' ? 'genres.split' : 'genres.remove-compound')}
        confirmColor={question?.action === 'split' ? 'primary' : 'error'}
        onClose={() => ask(undefined)}
        onConfirm={() => question && void confirm(question)}
      />
    </>
  );
}

function Consequences({ action, genre: { original, parsed } }: Question) {
  const text = useText();
  return (
    <Stack spacing={1.5}>
      <Typography>
        {text('genres.compound.name')} <strong>{original}</strong>
      </Typography>
      {action === 'split' ? (
        <>
          <Typography>{text('genres.split.replaced')}</Typography>
          <Stack direction="row" sx={{ gap: 0.5, flexWrap: 'wrap' }}>
            <Parts genres={parsed} />
          </Stack>
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text('genres.split.note', { genre: original, count: parsed.length })}
          </Typography>
        </>
      ) : (
        <Alert severity="warning">{text('genres.remove-compound.warning', { genre: original })}</Alert>
      )}
    </Stack>
  );
}

/**
 * Gives bare chips without a wrapper, so the distance between them is up to the place:
 * GenreTable's frame sets a margin in its cells, the dialog a gap.
 */
const Parts = ({ genres }: { genres: string[] }) =>
  genres.map((genre) => <Chip key={genre} size="small" variant="light" color="success" label={genre} />);
