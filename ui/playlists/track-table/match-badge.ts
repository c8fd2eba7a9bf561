/*
 * Reduces a song's matches to one state, a count and two wordings. Wordings are message keys with
 * their values, still to be translated by whoever draws the badge.
 */
import type { MessageKey } from '../../locales/locale';
import type { Wording } from '../../locales/use-text';
import type { UniversalPlaylistTrack } from '../playlist';
import { isUnmatched } from '../store/match-list';

export interface MatchBadge {
  state: 'offline' | 'selected' | 'found' | 'none' | 'unsearched';
  /** Nothing for a song without files. */
  count?: number;
  tip: Wording;
  /** Files that cannot be played now, since their drive is away. */
  unavailable?: number;
  name: Wording;
}

/** What the library has of a song, at a glance. */
export function matchBadge(track: UniversalPlaylistTrack): MatchBadge {
  const { matches = [], isSearched } = track.matchData ?? {};
  const { name } = track;
  // Comes before the counting because a list can hold files and still amount to nothing, as when
  // they are all gone.
  if (isUnmatched(track)) return { state: 'none', tip: ['match.none'], name: ['match.none.name', { name }] };
  if (matches.length === 0 && !isSearched) {
    return { state: 'unsearched', tip: ['match.search'], name: ['match.search.name', { name }] };
  }
  const selected = matches.filter(({ isSelected }) => isSelected).length;
  const unavailable = matches.filter(({ isVolumeOffline }) => isVolumeOffline).length;
  // Counts the selected files, or all of them if none is selected.
  const count = selected || matches.length;
  // An absent drive outranks a selection here, while the tip below puts the selection first. Three
  // files, two selected and the third offline, give state "offline", count 2, unavailable 1 and
  // the tip for selected files.
  const state = unavailable > 0 ? 'offline' : selected > 0 ? 'selected' : 'found';
  const tip: MessageKey = selected > 0 ? 'match.selected' : unavailable > 0 ? 'match.found' : 'match.none-selected';
  const spoken: MessageKey = selected > 0 ? 'match.selected.name' : 'match.found.name';
  return { state, count, tip: [tip, { count }], unavailable, name: [spoken, { count, name }] };
}
