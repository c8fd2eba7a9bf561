/*
 * Shows the invalid genres of the store in a table and lets the user remove one, replace one or,
 * after a confirmation, remove all. Each edit follows the same path: the store's method starts the
 * work and returns a promise, the shared genre action awaits it and shows the outcome, and only a
 * success is logged. While the store is updating, the buttons that start an edit are disabled.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FindReplaceRounded from '@mui/icons-material/FindReplaceRounded';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import { useMemo, useState } from 'react';
import type { InvalidGenre } from '../../common/tags';
import { ConfirmDialog } from '../kit/dialogs/confirm-dialog';
import { CellButton } from '../kit/table/cell-button';
import type { TableColumn } from '../kit/table/columns';
import { compareNumeric } from '../kit/table/sorting';
import { Percent } from '../kit/values/percent';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { GenrePanel } from './genre-panel';
import { useGenreStore } from './genre-store';
import { GenreTable } from './genre-table';
import { ReplaceGenreDialog } from './replace-genre-dialog';
import { useGenreAction } from './use-genre-action';

/**
 * The const assertion keeps the literal colour names, which the Chip's color property needs; a
 * plain string would not fit its type.
 */
const REASON_COLORS = { year: 'error', placeholder: 'warning', compound: 'info' } as const;

/** Genres that are none: years, placeholders, several in one. */
export function InvalidGenresPanel() {
  const text = useText();
  const run = useGenreAction();
  const { invalidGenres, isUpdating, removeGenres } = useGenreStore();
  const [isAsking, setAsking] = useState(false);
  const count = invalidGenres.length;
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render. When the last invalid genre goes, the confirmation disappears along with the
  // panel.
  if (count === 0) return null;

  // Closes the question first, so it does not stand open while the removal runs. The count is the
  // one from this render, so the notice and the log still give the number from before the removal,
  // even though the store's list may have changed by then.
  async function removeAll() {
    setAsking(false);
    const action = removeGenres(invalidGenres.map(({ genre }) => genre));
    const isDone = await run(action, 'genres.remove-failed', text('genres.removed-all', { count }));
    // A failure arrives here as false and not as an exception, so the click handler can drop the
    // promise.
    if (isDone) analytics.logGenreRemoveAll(count);
  }

  return (
    <>
      <GenrePanel
        title={text('genres.invalidGenres')}
        summary={text('genres.invalid.count', { count })}
        action={
          <Button color="error" disabled={isUpdating} onClick={() => setAsking(true)}>
            {text('genres.remove-all')}
          </Button>
        }
      >
        <InvalidGenres genres={invalidGenres} />
      </GenrePanel>
      <ConfirmDialog
        open={isAsking}
        title={text('genres.remove-all.title', { count })}
        content={text('genres.remove-all.question', {
          count,
          compound: invalidGenres.filter(({ reason }) => reason === 'compound').length,
        })}
        confirmLabel={text('genres.remove-all')}
        onClose={() => setAsking(false)}
        onConfirm={() => void removeAll()}
      />
    </>
  );
}

/**
 * The table's rows carry an id; the genre itself serves as one.
 */
type InvalidGenreRow = InvalidGenre & { id: string };

function InvalidGenres({ genres }: { genres: InvalidGenre[] }) {
  const text = useText();
  const run = useGenreAction();
  const { isUpdating, removeGenres, replaceInvalidGenre } = useGenreStore();
  const [toReplace, setToReplace] = useState<string>();
  // Memoized so that the table gets the same array until the genres change, not a new one on each
  // render.
  const rows = useMemo(() => genres.map((invalid) => ({ ...invalid, id: invalid.genre })), [genres]);

  // The cells close over isUpdating, so the columns must be rebuilt when it changes; otherwise the
  // buttons would keep their old enabled state.
  const columns = useMemo((): TableColumn<InvalidGenreRow>[] => {
    const remove = async (genre: string) => {
      const isDone = await run(removeGenres([genre]), 'genres.remove-failed', text('genres.removed', { genre }));
      if (isDone) analytics.logGenreRemove(genre);
    };
    return [
      {
        id: 'reason',
        header: text('genres.reason'),
        size: 150,
        value: ({ reason }) => text(`genres.reason.${reason}`),
        cell: ({ reason }) => (
          <Chip size="small" variant="light" color={REASON_COLORS[reason]} label={text(`genres.reason.${reason}`)} />
        ),
      },
      {
        id: 'confidence',
        header: text('genres.confidence'),
        size: 100,
        sort: compareNumeric,
        // The value stays a fraction while the cell shows a percentage: 0.85 is drawn from 85.
        // Scaling does not change the order of the rows.
        value: ({ confidence }) => confidence,
        cell: ({ confidence }) => <Percent value={confidence * 100} />,
      },
      {
        id: 'actions',
        header: text('genres.actions'),
        size: 100,
        pinned: 'right',
        disableHide: true,
        cell: ({ genre }) => (
          <>
            <CellButton title={text('genres.replace.hint')} disabled={isUpdating} onClick={() => setToReplace(genre)}>
              <FindReplaceRounded className="cell-icon" />
            </CellButton>
            <CellButton title={text('genres.remove.hint')} disabled={isUpdating} onClick={() => void remove(genre)}>
              <DeleteOutlineRounded className="cell-icon" />
            </CellButton>
          </>
        ),
      },
    ];
  }, [isUpdating, removeGenres, run, text]);

  // The dialog closes at once, before the outcome is known, so after a failure the user opens it
  // again from the row.
  async function replace(genre: string, replacement: string) {
    setToReplace(undefined);
    // Outer spaces are cut here because the dialog hands over the text as typed: " Rock " is
    // stored as "Rock".
    const action = replaceInvalidGenre(genre, replacement.trim());
    const isDone = await run(action, 'genres.replace-failed', text('genres.replaced', { genre, replacement }));
    if (isDone) analytics.logGenreReplace(genre);
  }

  return (
    <>
      <GenreTable id="invalid-genres" header={text('genre')} rows={rows} columns={columns} />
      {toReplace !== undefined && (
        <ReplaceGenreDialog
          genre={toReplace}
          onClose={() => setToReplace(undefined)}
          onReplace={(replacement) => void replace(toReplace, replacement)}
        />
      )}
    </>
  );
}
