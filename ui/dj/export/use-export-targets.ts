import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import type { DjAppInfo } from '../../../common/dj';
import { type DjExportTarget, EXPORT_TARGET_NAMES } from '../../../common/dj-export';
import { askMain } from '../../kit/ask-main';
import { useSettled } from '../../kit/use-settled';
import { queryClient } from '../../services/query-client';
import { useExportPreferencesStore } from './export-preferences-store';

type ExportApp = DjAppInfo & { slug: DjExportTarget };

const NAME_CHECK_DELAY_MS = 400;
const APPS_KEY = ['export', 'apps'];
/** Playlist files can always be written. */
const M3U: ExportApp = { slug: 'm3u', name: EXPORT_TARGET_NAMES.m3u, installed: true, running: false };

/** The places that a playlist can go to. Those that cannot be written now are no longer chosen. */
export function useExportTargets(): { apps: ExportApp[]; isPending: boolean } {
  const { data, error, isPending } = useQuery({
    queryKey: APPS_KEY,
    queryFn: findApps,
    gcTime: 0,
    // The user comes back from closing a program.
    refetchOnWindowFocus: 'always',
  });
  const isOpening = useRef(true);
  useEffect(() => {
    if (error) console.error('Failed to load available apps:', error);
  }, [error]);
  useEffect(() => {
    if (!data) return;
    chooseTargets(data, isOpening.current);
    isOpening.current = false;
  }, [data]);
  const isTarget = (app: DjAppInfo): app is ExportApp => app.slug !== 'djay';
  return { apps: data?.filter(isTarget) ?? (error ? [M3U] : []), isPending };
}

/** The list of programs can be half a minute old. Which of them run is asked for anew. */
async function findApps(): Promise<DjAppInfo[]> {
  const [apps, running] = await Promise.all([
    askMain('dj:export:get-available-apps'),
    askMain('dj:export:get-running-apps'),
  ]);
  return withRunning(apps, running);
}

const withRunning = (apps: readonly DjAppInfo[], running: readonly string[]) =>
  apps.map((app) => ({ ...app, running: running.includes(app.slug) }));

/** Shows on the cards what was found out about the programs meanwhile. */
export function noteRunningApps(running: readonly string[]): void {
  queryClient.setQueryData<DjAppInfo[]>(APPS_KEY, (apps) => apps && withRunning(apps, running));
}

/** At first the programs that are there, then those of the last time. */
function chooseTargets(apps: readonly DjAppInfo[], isOpening: boolean): void {
  const { isFirstExport, selectedTargets, setSelectedTargets } = useExportPreferencesStore.getState();
  const open = apps.filter(({ running }) => !running);
  const programs = open
    .filter(({ slug, installed }) => installed && slug !== 'm3u')
    .map(({ slug }) => slug as DjExportTarget);
  if (!isFirstExport || !isOpening)
    setSelectedTargets(selectedTargets.filter((target) => open.some(({ slug }) => slug === target)));
  else if (programs.length > 0) setSelectedTargets(programs);
}

/** The names of the chosen programs that have a playlist of this name already. */
export function useTakenNames(name: string, targets: readonly DjExportTarget[]): string[] {
  const programs = targets.filter((target) => target !== 'm3u');
  const key = [name, ...programs].join('\n');
  const isTyping = useSettled(key, NAME_CHECK_DELAY_MS) !== key;
  const { data } = useQuery({
    queryKey: ['export', 'exists', key],
    queryFn: () => askMain('dj:export:playlist-exists', { targets: programs, playlistName: name }),
    enabled: programs.length > 0 && !isTyping,
    gcTime: 0,
  });
  return programs.filter((target) => data?.exists[target]).map((target) => EXPORT_TARGET_NAMES[target]);
}
