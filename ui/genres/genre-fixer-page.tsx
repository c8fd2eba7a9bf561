/*
 * Analyses the library's genres when the page opens and at each press of the button, and lays out
 * what was found. The results live in the genre store; the statistics are handed down from here,
 * while the panel for compound genres reads its cases from the store itself. Because the store
 * outlasts the page, coming back shows the former results while the new analysis runs.
 */
import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect } from 'react';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { CompoundGenresPanel } from './compound-genres-panel';
import { GenreStatisticsPanel } from './genre-statistics-panel';
import { useGenreStore } from './genre-store';
import { GenreVariationsPanel } from './genre-variations-panel';
import { InvalidGenresPanel } from './invalid-genres-panel';
import { useGenreAction } from './use-genre-action';

/** Finds what is the matter with the library's genres, and mends it on all tracks at once. */
export default function GenreFixerPage() {
  // GenreFixer is mounted only where RendererBridge exists, so elsewhere no analysis is started.
  const text = useText();
  return (
    <>
      <PageHeader description={text('genres.description')} />
      {globalThis.RendererBridge ? <GenreFixer /> : <MainCard>{text('genres.desktop-only')}</MainCard>}
    </>
  );
}

function GenreFixer() {
  const text = useText();
  const run = useGenreAction();
  const { genreStats, isAnalyzing, isUpdating } = useGenreStore();
  // Only the button passes a text for success; the analysis on opening has none.
  const analyze = useCallback(
    (success?: string) => {
      analytics.logGenresAnalyzeStart();
      // getState reads the action without subscribing to the store, which leaves run as the sole
      // dependency.
      void run(useGenreStore.getState().analyzeGenres(), 'genres.analysis-failed', success);
    },
    [run],
  );
  // Runs on mount, and again whenever run changes its identity, since that makes a new analyze.
  useEffect(() => analyze(), [analyze]);

  // The large spinner shows only while there are no statistics yet; later analyses leave the
  // panels in place. The button is also busy during edits, but changes its text only for an
  // analysis.
  return (
    // Its last buttons can be scrolled out from under the cards in the window's corner.
    <Stack spacing={2} sx={{ paddingBottom: 'max(32px, var(--floating-cards-height, 0px))' }}>
      <MainCard>
        <Stack direction="row" sx={{ alignItems: 'center', gap: 2, flexWrap: 'wrap' }}>
          <div style={{ flexGrow: 1 }}>
            <Typography variant="h5" component="h2">
              {text('genre-fixer')}
            </Typography>
            <Typography sx={{ color: 'text.secondary' }}>{text('genres.explanation')}</Typography>
          </div>
          <Button
            variant="contained"
            loading={isAnalyzing || isUpdating}
            loadingPosition="start"
            startIcon={<AutoFixHighRounded />}
            onClick={() => analyze(text('genres.analyzed'))}
            sx={{ textTransform: 'none' }}
          >
            {text(isAnalyzing ? 'genres.analyzing' : 'genres.analyze')}
          </Button>
        </Stack>
      </MainCard>
      {genreStats && <GenreStatisticsPanel statistics={genreStats} isLoading={isAnalyzing} />}
      {isAnalyzing && !genreStats && (
        <Stack spacing={2} sx={{ alignItems: 'center', paddingTop: 8 }}>
          <CircularProgress size={48} />
          <Typography sx={{ color: 'text.secondary' }}>{text('genres.analyzing-library')}</Typography>
        </Stack>
      )}
      {genreStats && (
        <>
          <GenreVariationsPanel />
          <InvalidGenresPanel />
          <CompoundGenresPanel />
        </>
      )}
    </Stack>
  );
}
