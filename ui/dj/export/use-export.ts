/*
 * Leads an export from the form through progress to the results. Starting it first asks which
 * programs run, then where a playlist file should go, and only then changes the view and sends the
 * request. Progress arrives separately, as events from the main process, while the request is
 * still awaited. A failure on the way leads back to the form with an explanation.
 */
import { useEffect, useState } from 'react';
import type { DjExportProgress, DjExportRequest, DjExportTarget, DjMultiExportResult } from '../../../common/dj-export';
import { errorOf } from '../../../common/failures';
import { askMain } from '../../kit/ask-main';
import { onMainEvent } from '../../kit/main-events';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useExportPreferencesStore } from './export-preferences-store';
import { noteRunningApps } from './use-export-targets';

/**
 * Replaces such characters with a space, so "A/B: C" is offered as "A B  C.m3u". The g flag is
 * required: replaceAll throws on a pattern without it.
 */
const NOT_IN_FILE_NAMES = /[/\\:*?"<>|]/g;

type Playlist = Omit<DjExportRequest, 'targets' | 'm3uSavePath'>;

/** An export from its button to its results. It goes on when the user does not want to watch it. */
export function useExport(onExported?: () => void) {
  const text = useText();
  const [view, setView] = useState<'form' | 'progress' | 'results'>('form');
  const [progress, setProgress] = useState<Partial<Record<DjExportTarget, DjExportProgress>>>({});
  const [results, setResults] = useState<DjMultiExportResult['results']>({});
  const [error, setError] = useState<string>();

  // A step replaces the earlier one of its target and leaves the other targets alone. The update
  // has to be a function, because the effect runs once and would otherwise keep adding to the
  // empty progress of the first render.
  useEffect(
    () => onMainEvent('dj:export:progress', (step) => setProgress((all) => ({ ...all, [step.target]: step }))),
    [],
  );

  /** The file to write, or a folder for several. Null when the user has thought better of it. */
  const choosePlace = ({ playlistName, childCrates = [] }: Playlist) => {
    if (childCrates.length > 0) {
      const buttonLabel = text('export.select-folder');
      return askMain('folder:showDirectoryPicker', { title: text('export.choose-folder'), buttonLabel });
    }
    return askMain('file:saveDialog', {
      title: text('export.choose-file'),
      defaultPath: `${playlistName.replaceAll(NOT_IN_FILE_NAMES, ' ')}.m3u`,
      filters: [
        { name: text('export.m3u-files'), extensions: ['m3u'] },
        { name: text('export.all-files'), extensions: ['*'] },
      ],
    });
  };

  const start = async (playlist: Playlist) => {
    setError(undefined);
    try {
      // Comes before the dialog, so the user does not pick a place for an export that cannot
      // start.
      const targets = await findClosedTargets();
      if (!targets) return setError(text('export.now-running'));
      const m3uSavePath = targets.includes('m3u') ? await choosePlace(playlist) : undefined;
      // Null is a cancelled dialog, and the form stays as it was. Undefined means that no place
      // was needed, and the export goes on.
      if (m3uSavePath === null) return;
      setProgress({});
      setView('progress');
      useExportPreferencesStore.getState().markFirstExportComplete();
      const answer = await askMain('dj:export:playlist', { ...playlist, targets, m3uSavePath });
      // It was not even begun.
      if (Object.keys(answer.results).length === 0) throw errorOf({ error: answer.summary, reason: answer.reason });
      reportUsage(playlist, answer.results);
      // One target that worked is enough, even if others failed.
      if (Object.values(answer.results).some(({ success }) => success)) onExported?.();
      setResults(answer.results);
      setView('results');
    } catch (failure) {
      console.error('Export error:', failure);
      setError(explainFailure(failure as Error, text));
      setView('form');
    }
  };

  // Hiding changes the view alone. The request is still awaited, and its end brings up the
  // results, or the form with an error.
  return { view, progress, results, error, start, hideProgress: () => setView('form') };
}

/** The chosen targets. None when the program of one was started meanwhile: it is not chosen any more, and the user decides. */
async function findClosedTargets(): Promise<DjExportTarget[] | undefined> {
  const { selectedTargets, setSelectedTargets } = useExportPreferencesStore.getState();
  const running = await askMain('dj:export:get-running-apps');
  noteRunningApps(running);
  const closed = selectedTargets.filter((target) => !running.includes(target));
  // The filter can only take targets away, so equal lengths mean that none of them runs.
  if (closed.length === selectedTargets.length) return closed;
  setSelectedTargets(closed);
  return undefined;
}

function reportUsage(
  { playlistName, tracks, includeParent, childCrates = [] }: Playlist,
  results: DjMultiExportResult['results'],
) {
  const written = [...(includeParent ? tracks : []), ...childCrates.flatMap((section) => section.tracks)];
  // A file counts once, however many crates have it: a playlist of a, b and c with a section of a
  // and b gives 3.
  const count = new Set(written.map(({ filePath }) => filePath)).size;
  for (const [target, { success }] of Object.entries(results))
    if (success) analytics.logPlaylistExport(playlistName, count, target);
}
