import type { Palette } from '@mui/material/styles';
import { type MouseEvent, type ReactNode, type UIEvent, useCallback, useRef } from 'react';
import type { Text } from '../../locales/use-text';
import type { SuggestedField } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';
import { shownValue } from './shown-value';

/** After the last step of scrolling. */
const STILL_MS = 300;

interface SuggestionCellProps {
  text: Text;
  trackId: number;
  field: SuggestedField;
  /** Its drive is away: the suggestion waits until the file can be written. */
  isOffline: boolean;
  onReview: (dot: HTMLElement) => void;
  /** The cell's own content. */
  children: ReactNode;
}

/** Marks the value of a cell that an online search knows better. Five stand in every row, so it is of plain elements. */
export function SuggestionCell({ text, trackId, field, isOffline, onReview, children }: SuggestionCellProps) {
  const suggestion = useMetadataSuggestionsStore(({ suggestions }) => suggestions.get(trackId)?.fields[field]);
  if (!suggestion) return children;
  /** Only the dot under the pointer needs its text. */
  const describe = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    const percent = Math.round(suggestion.confidence);
    currentTarget.title = [
      text('suggestion.hint', { value: shownValue(text, field, suggestion.suggested) }),
      ...(percent ? [text('suggestion.confidence', { percent })] : []),
      text(isOffline ? 'drive-not-found' : 'suggestion.click'),
    ].join('\n');
  };
  return (
    <span className="label">
      <span>{children}</span>
      <button
        type="button"
        className="suggestion-dot"
        tabIndex={-1}
        aria-label={text('suggestion.review')}
        aria-disabled={isOffline || undefined}
        onMouseEnter={describe}
        onClick={({ currentTarget }) => onReview(currentTarget)}
      />
    </span>
  );
}

/** For the element around the table: rings that come and go by the dozen would take a third of each frame. */
export function useStillDots() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const onScrollCapture = useCallback(({ currentTarget }: UIEvent) => {
    currentTarget.toggleAttribute('data-scrolling', true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => currentTarget.removeAttribute('data-scrolling'), STILL_MS);
  }, []);
  return { onScrollCapture };
}

/** A dot from which a ring spreads. Both are moved by the graphics card alone, so that scrolling stays smooth. */
export const suggestionDots = ({ info }: Palette) => ({
  '@keyframes spread': { from: { scale: 1, opacity: 0.7 }, '70%, to': { scale: 2.6, opacity: 0 } },
  // Figures stay in line with those of other rows.
  '& td[data-align=end] > .label': { flexDirection: 'row-reverse' as const },
  '& .suggestion-dot': {
    position: 'relative',
    flex: 'none',
    width: 18,
    height: 18,
    padding: 0,
    border: 0,
    background: 'none',
    cursor: 'pointer',
    '&::before, &::after': {
      content: '""',
      position: 'absolute',
      inset: 6,
      borderRadius: '50%',
      backgroundColor: info.main,
    },
    '&::after': { animation: 'spread 2s ease-out infinite' },
    '&[aria-disabled]': { cursor: 'default', opacity: 0.5, '&::after': { animation: 'none' } },
    '&:focus-visible': { outline: `2px solid ${info.main}`, borderRadius: '50%' },
  },
  '&[data-scrolling] .suggestion-dot::after': { animation: 'none' },
});
