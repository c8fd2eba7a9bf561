/*
 * Prints tracks as a collapsed console group, with a table of the main fields and the full records
 * beneath. Without tracks it prints nothing, not even the heading.
 */
import type { AIGeneratedTrack } from './discovery-records';

/** Shows developers what the service has chosen, and how much it knew of each song. */
export function listInConsole(label: string, tracks: readonly AIGeneratedTrack[] | null | undefined): void {
  if (!tracks?.length) return;
  console.groupCollapsed(`[ai-agents] ${label} — ${tracks.length} tracks`);
  // Text falls back with ||, so an empty camelotKey gives way to key. Numbers use ??, so an energy
  // of 0 stays 0 and is not shown as a dash.
  console.table(
    tracks.map(({ position, title, artist, bpm, camelotKey, key, energy, ...track }, index) => ({
      '#': position ?? index + 1,
      title: title || '—',
      artist: artist || '—',
      bpm: bpm ?? '—',
      key: camelotKey || key || '—',
      energy: energy ?? '—',
      year: track.release_year ?? '—',
      genre: track.genres?.[0] ?? '—',
      pop: track.popularity ?? '—',
      match: track.enrichmentStatus ?? '—',
    })),
  );
  console.debug('raw payload:', tracks);
  // Closes the group, or later console output would be nested in it.
  console.groupEnd();
}
