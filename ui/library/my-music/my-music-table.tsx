/*
 * Sets up the shared table for the music library and the popovers that its cells open. The columns
 * report a click with the track and the clicked element; that pair goes into state, opens the
 * matching popover and marks the track's row as active. Closing a popover clears its state. The
 * scroll position is the exception: it lives outside the component, so that it outlasts the
 * screen.
 */
import CreateNewFolderRounded from '@mui/icons-material/CreateNewFolderRounded';
import LibraryMusicOutlined from '@mui/icons-material/LibraryMusicOutlined';
import Button from '@mui/material/Button';
import { styled } from '@mui/material/styles';
import { memo, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { onOtherUser } from '../../accounts/auth-store';
import { CratesPopover, useCratesPopover } from '../../dj/crates/crates-popover';
import { PageMessage } from '../../kit/answers/page-message';
import { showNotice } from '../../kit/notice';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { suggestionDots, useStillDots } from '../../tag-suggestions/review/suggestion-cell';
import {
  type ReviewedSuggestion,
  SuggestionReviewPopover,
} from '../../tag-suggestions/review/suggestion-review-popover';
import type { SuggestedField } from '../../tag-suggestions/suggested-field';
import { useMetadataSuggestionsStore } from '../../tag-suggestions/suggestions-store';
import { TrackContextMenu } from '../tracks/track-context-menu';
import { tracksChanged } from '../tracks-changed';
import { buildMyMusicColumns } from './my-music-columns';
import { setTrackColor } from './set-track-color';
import { TABLE_ID } from './table-id';
import { type ColorChoice, TrackColorPopover } from './track-color-popover';

interface MyMusicTableProps {
  tracks: SerializedTrack[];
  /** The rest of the library is still to come, and what is searched may be in it. */
  isLoading: boolean;
  /**
   * Undefined means that no filter is at work, an empty set that the filters leave nothing.
   */
  shownIds: ReadonlySet<number> | undefined;
  /**
   * The filters written out as JSON, so equal filters give the same name even when the choice
   * object is new. The search is not part of it.
   */
  filterName: string;
  searchQuery: string;
  /**
   * Given only while the whole library is shown without search or filter.
   */
  onRowsShown?: (rows: SerializedTrack[]) => void;
}

/**
 * Memo compares the props by identity, so opening the bulk dialog in MyMusic does not render the
 * table. A caller that passes a fresh array, set or function each time would undo that.
 */
export const MyMusicTable = memo(function MyMusicTable(props: MyMusicTableProps) {
  const { tracks, isLoading, shownIds, filterName, searchQuery, onRowsShown } = props;
  const text = useText();
  const [colorChoice, setColorChoice] = useState<ColorChoice>();
  const cratesPopover = useCratesPopover();
  // Taken out one by one because the columns depend on these two functions, not on the popover
  // object as a whole.
  const { open: onCratesEnter, closeSoon: onCratesLeave } = cratesPopover;
  const stillDots = useStillDots();
  const cells = useScrolledAsBefore();
  const [reviewed, setReviewed] = useState<ReviewedSuggestion>();
  // The columns are built again only when the texts or the crate handlers change. The state
  // setters are missing from the dependencies because React keeps them the same.
  const columns = useMemo(() => {
    const onColorClick = (track: SerializedTrack, anchorEl: HTMLElement) => setColorChoice({ track, anchorEl });
    const onReviewSuggestion = (track: SerializedTrack, field: SuggestedField, anchorEl: HTMLElement) => {
      // Looked up at the click, so the columns need not be rebuilt whenever a suggestion comes or
      // goes.
      const suggestion = useMetadataSuggestionsStore.getState().suggestions.get(track.id);
      // The suggestion may have gone since the dot was drawn, and a track on an offline drive is
      // not opened for review.
      if (!suggestion || track.isVolumeOffline) return;
      // The popover gives the focus back to where it was, and a dot is gone once its suggestion is dealt with.
      anchorEl.closest('table')?.focus({ preventScroll: true });
      // Keeps the suggestion as it was at the click, so the popover has its content even if the
      // store changes meanwhile.
      setReviewed({ track, field, suggestion, anchorEl });
    };
    return buildMyMusicColumns({ text, onColorClick, onCratesEnter, onCratesLeave, onReviewSuggestion });
  }, [text, onCratesEnter, onCratesLeave]);

  return (
    <Cells ref={cells} {...stillDots}>
      <BaseTable
        id={TABLE_ID}
        data={tracks}
        shownIds={shownIds}
        filterName={filterName}
        columns={columns}
        searchQuery={searchQuery}
        emptyStateMessage={text(isLoading ? 'loading' : 'no-tracks-found')}
        activeRowId={colorChoice?.track.id ?? reviewed?.track.id}
        onRowsShown={onRowsShown}
        actionsMenu={({ selectedRow, menuAnchorEl, setMenuAnchorEl }) => (
          <TrackContextMenu
            anchorEl={menuAnchorEl}
            open={menuAnchorEl !== null}
            track={selectedRow}
            onClose={() => setMenuAnchorEl(null)}
            onRescannedTrack={(track) => {
              // Not waited for: the rescan is already done, so the notice can come at once.
              void tracksChanged({ changed: [track] });
              showNotice(text('rescan-tags.done'), 'success');
            }}
            onRescanError={() => showNotice(text('rescan-tags.failed'), 'error')}
          />
        )}
      />
      <TrackColorPopover
        choice={colorChoice}
        onClose={() => setColorChoice(undefined)}
        onChoose={(track, color) => void setTrackColor(track, color)}
      />
      <CratesPopover {...cratesPopover} />
      <SuggestionReviewPopover
        reviewed={reviewed}
        onClose={() => setReviewed(undefined)}
        onAccepted={() => showNotice(text('rescan-tags.done'), 'success')}
      />
    </Cells>
  );
});

/** How far down the user was when they left the screen. */
let leftAt = 0;
// The position outlives the component and would otherwise carry over to the next user, who starts
// at the top instead.
onOtherUser(() => {
  leftAt = 0;
});

/** Who looks at another screen in between comes back to the same rows. */
function useScrolledAsBefore() {
  const frame = useRef<HTMLDivElement>(null);
  // A layout effect scrolls before the browser paints, so no jump is seen. Its cleanup also runs
  // while the table is still in the document; that of a plain effect would come too late to read
  // the position.
  useLayoutEffect(() => {
    // The element that scrolls is made inside BaseTable and has no ref here, so it is found as the
    // parent of the table. It is looked up anew each time, as the table may have been replaced.
    const scroller = () => frame.current?.querySelector('table')?.parentElement;
    scroller()?.scrollTo(0, leftAt);
    return () => {
      // Without a table to ask, the next visit starts at the top.
      leftAt = scroller()?.scrollTop ?? 0;
    };
  }, []);
  return frame;
}

/** The look of this table's own cells. */
const Cells = styled('div')(({ theme: { palette } }) => ({
  display: 'contents',
  ...suggestionDots(palette),
  // Five of them take the cell's padding too.
  '& .stars': { fontSize: '1rem', letterSpacing: 1, marginInlineEnd: -8, color: palette.warning.main },
  '& [role=img]': { color: palette.text.secondary },
  '& .badge': { padding: '1px 8px', borderRadius: 10, background: palette.action.selected },
  '& .swatch': {
    width: 16,
    height: 28,
    padding: 0,
    border: `1px solid ${palette.divider}`,
    borderRadius: 4,
    background: 'none',
    verticalAlign: 'middle',
    cursor: 'pointer',
    '&[style]:not([style=""])': { borderColor: palette.text.disabled },
    '&:hover': { borderColor: palette.text.secondary },
    '&:focus-visible': { outline: `2px solid ${palette.primary.main}` },
  },
}));

/**
 * Meant for a library without any tracks. When a search or filter finds nothing, the table stays
 * and shows its own message.
 */
export function EmptyLibrary({ onAddFolder }: { onAddFolder: () => void }) {
  const text = useText();
  return (
    <PageMessage icon={<LibraryMusicOutlined />} explanation={text('empty-library')}>
      <Button variant="contained" startIcon={<CreateNewFolderRounded />} onClick={onAddFolder}>
        {text('add-folder')}
      </Button>
    </PageMessage>
  );
}
