import { CellIcon } from '../../kit/table/cell-icon';
import { type Text, useText } from '../../locales/use-text';
import type { UniversalPlaylistTrack } from '../playlist';
import { type MatchBadge, matchBadge } from './match-badge';

const ICONS = { offline: 'warning', selected: 'check', found: 'search', unsearched: 'search' } as const;

interface TrackMatchCellProps {
  track: UniversalPlaylistTrack;
  onAddToWishlist: (track: UniversalPlaylistTrack) => void;
  onSearch: (track: UniversalPlaylistTrack) => void;
}

/** How many files of the library a song has. One stands in every row, so it is made of plain elements. */
export function TrackMatchCell({ track, onAddToWishlist, onSearch }: TrackMatchCellProps) {
  const text = useText();
  const badge = matchBadge(track);
  const { state, count } = badge;
  const isOpenToClicks = state === 'none' || state === 'unsearched';
  return (
    <button
      type="button"
      className="match-badge"
      tabIndex={-1}
      data-state={state}
      // Unlike one that is disabled, it shows its tip.
      aria-disabled={!isOpenToClicks || undefined}
      title={tipOf(badge, text)}
      aria-label={text(...badge.name)}
      onClick={() => {
        if (state === 'none') onAddToWishlist(track);
        if (state === 'unsearched') onSearch(track);
      }}
    >
      {state === 'none' ? '!' : <CellIcon name={ICONS[state]} />}
      {count}
    </button>
  );
}

function tipOf({ tip, unavailable }: MatchBadge, text: Text): string {
  const matches = text(...tip);
  return unavailable ? text('match.unavailable', { matches, count: unavailable }) : matches;
}
