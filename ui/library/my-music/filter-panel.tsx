/*
 * Shows the search field and the track filters above the table, either in full or folded into a
 * single line. Both forms draw on the same props and report changes through the same two
 * callbacks, so folding loses neither the search nor the choice. The buttons are built from small
 * tables of filter, label and icon. At most one of these button filters is active at a time, while
 * any number of file types can be combined with it.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import FilterListRounded from '@mui/icons-material/FilterListRounded';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import Inventory2Outlined from '@mui/icons-material/Inventory2Outlined';
import LocalOfferOutlined from '@mui/icons-material/LocalOfferOutlined';
import PianoOutlined from '@mui/icons-material/PianoOutlined';
import ReportProblemOutlined from '@mui/icons-material/ReportProblemOutlined';
import SearchRounded from '@mui/icons-material/SearchRounded';
import SpeedRounded from '@mui/icons-material/SpeedRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import type SvgIcon from '@mui/material/SvgIcon';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { FormattedNumber } from 'react-intl';
import { SearchField } from '../../kit/fields/search-field';
import { Foldable } from '../../kit/table/foldable';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { FileTypeMenu } from './file-type-menu';
import { FilterCount, FilterToggle } from './filter-toggle';
import { TABLE_ID } from './table-id';
import { type CountedFilter, EVERYTHING, type TrackChoice, type TrackCounts } from './track-filters';

/**
 * The filter must be a counted one, because its button looks up its figure under that name.
 */
type FilterButton = [filter: CountedFilter, label: MessageKey, Icon: typeof SvgIcon];

/**
 * The order here is the order of the buttons.
 */
const MISSING: FilterButton[] = [
  ['missingBpm', 'bpm', SpeedRounded],
  ['missingGenre', 'genre', LocalOfferOutlined],
  ['missingKeys', 'filter.keys', PianoOutlined],
  ['missingCues', 'cues', FlagOutlined],
  ['missingCrates', 'crates', Inventory2Outlined],
  ['missingRatings', 'filter.ratings', StarBorderRounded],
];
const OTHER: FilterButton[] = [
  ['invalidGenres', 'filter.invalid-genres', ReportProblemOutlined],
  ['lowQuality', 'filter.low-quality', GraphicEqRounded],
];

interface FilterPanelProps {
  searchQuery: string;
  onSearchChange: (query: string) => void;
  choice: TrackChoice;
  /**
   * Receives the complete new choice, not just the part that changed.
   */
  onChoose: (choice: TrackChoice) => void;
  /** Absent until the whole library is there. */
  counts: TrackCounts | undefined;
}

/** The search and the filters above the table. Folded away they stay in force, and one line tells of them. */
export function FilterPanel(props: FilterPanelProps) {
  // Foldable holds the folded state and passes it in. Just one of the two forms is mounted at a
  // time, so anything that must survive folding has to live in the props.
  return (
    <Foldable tableId={TABLE_ID} headerId="FILTER">
      {(isFolded) => (isFolded ? <FoldedFilters {...props} /> : <Filters {...props} />)}
    </Foldable>
  );
}

function Filters({ searchQuery, onSearchChange, choice, onChoose, counts }: FilterPanelProps) {
  const text = useText();
  // Leaves the search text out, which has its own way of being cleared.
  const activeCount = countActive(choice);
  const clearLabel = text('filter.clear', { count: activeCount });
  // Pressing the active button switches its filter off, pressing another one replaces it. With
  // missingBpm active and flac chosen, pressing missingGenre gives missingGenre with flac still
  // chosen. The value is reset each time, since it belonged to the filter before, such as the key
  // of byKey, and these filters take none.
  const toggles = (buttons: FilterButton[]) =>
    buttons.map(([filter, label, Icon]) => (
      <FilterToggle
        key={filter}
        Icon={Icon}
        label={text(label)}
        selected={choice.filter === filter}
        onClick={() => onChoose({ ...choice, filter: choice.filter === filter ? null : filter, value: null })}
      >
        <FilterCount value={counts?.filters[filter]} />
      </FilterToggle>
    ));

  // The div inside Panel is needed because a container query can style what is within the
  // container, but not the container itself. The styles place the div's children by position: the
  // last one is taken for the filter groups, so nothing may be added after it. From 1080px on,
  // that child moves to the second column and spans both rows beside the search and the total.
  // Below that width it gets a row of its own across both columns.
  return (
    <Panel>
      <div>
        <SearchField
          label={text('search-tracks')}
          value={searchQuery}
          onChange={(event) => onSearchChange(event.target.value)}
          onClear={() => onSearchChange('')}
          analyticsContext="my_music"
          // Stays open: whatever stands beside it would move with it.
          className=""
          sx={{ width: '100%' }}
        />
        <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', height: 28 }}>
          <TotalTracks counts={counts} />
          {activeCount > 0 ? (
            <ClearButton
              size="small"
              startIcon={<CloseRounded />}
              aria-label={clearLabel}
              onClick={() => onChoose(EVERYTHING)}
            >
              {clearLabel}
            </ClearButton>
          ) : (
            <Stack direction="row" sx={{ alignItems: 'center', gap: 0.5, color: 'text.secondary' }}>
              <FilterListRounded sx={{ fontSize: '1rem' }} />
              <Typography variant="caption">{text('filters')}</Typography>
            </Stack>
          )}
        </Stack>
        <div>
          <FilterGroup label={text('filter.missing')}>{toggles(MISSING)}</FilterGroup>
          <FilterGroup label={text('filter.other')}>
            {toggles(OTHER)}
            <FileTypeMenu
              chosen={choice.fileTypes}
              counts={counts?.fileTypes}
              onChoose={(fileTypes) => onChoose({ ...choice, fileTypes })}
            />
          </FilterGroup>
        </div>
      </div>
    </Panel>
  );
}

/**
 * Names the search and the number of active filters, with a button to clear each, and leaves out
 * whichever is not in use. Clearing the filters does not touch the search, nor the other way
 * round.
 */
function FoldedFilters({ searchQuery, onSearchChange, choice, onChoose, counts }: FilterPanelProps) {
  const text = useText();
  const activeCount = countActive(choice);
  return (
    <Stack direction="row" sx={{ flexGrow: 1, flexWrap: 'wrap', alignItems: 'center', columnGap: 2.5, minHeight: 30 }}>
      <TotalTracks counts={counts} />
      {searchQuery && (
        <Stack direction="row" sx={{ alignItems: 'center', gap: 0.5 }}>
          <SearchRounded fontSize="small" />
          <Typography variant="body2">{text('filter.active-search', { query: searchQuery })}</Typography>
          <IconButton size="small" aria-label={text('clear-search')} onClick={() => onSearchChange('')}>
            <CloseRounded fontSize="inherit" />
          </IconButton>
        </Stack>
      )}
      {activeCount > 0 && (
        <ClearButton
          size="small"
          startIcon={<FilterListRounded />}
          endIcon={<CloseRounded />}
          aria-label={text('filter.clear', { count: activeCount })}
          onClick={() => onChoose(EVERYTHING)}
        >
          {text('filter.active', { count: activeCount })}
        </ClearButton>
      )}
    </Stack>
  );
}

/**
 * The filter counts as one and each file type as one more: missingBpm with mp3 and flac gives 3. A
 * filter set through a link, such as byKey, counts too although no button stands for it, so it can
 * still be seen and cleared here.
 */
const countActive = ({ filter, fileTypes }: TrackChoice) => fileTypes.length + (filter ? 1 : 0);

/**
 * The label is there from the start and the number joins it once the counts arrive. The test is on
 * the counts object, so an empty library shows 0 and not a blank.
 */
function TotalTracks({ counts }: Pick<FilterPanelProps, 'counts'>) {
  const text = useText();
  return (
    <Typography variant="body2" sx={{ color: 'text.secondary' }}>
      {text('total-tracks')}{' '}
      <Box component="b" sx={{ color: 'text.primary' }}>
        {counts && <FormattedNumber value={counts.total} />}
      </Box>
    </Typography>
  );
}

/**
 * A fieldset with a legend lets assistive technology announce the label along with the buttons.
 * The fixed label width makes the buttons of both groups start at the same place, and the line
 * height of 28px matches the height of a toggle, which keeps the label level with the first row
 * when the buttons wrap.
 */
function FilterGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Stack component="fieldset" direction="row" sx={{ margin: 0, padding: 0, border: 0 }}>
      {/* Afloat, a legend is laid out like any other text. */}
      <Typography
        component="legend"
        variant="body2"
        sx={{ float: 'left', flex: 'none', width: '3.5rem', lineHeight: '28px', color: 'text.secondary' }}
      >
        {label}
      </Typography>
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5 }}>
        {children}
      </Stack>
    </Stack>
  );
}

/** The groups of filters stand beside the search where there is room for them, else below it. */
const Panel = styled('div')({
  containerType: 'inline-size',
  flexGrow: 1,
  '& > div': { display: 'grid', gridTemplateColumns: '264px 1fr', alignItems: 'center', gap: '8px 20px' },
  '& > div > :last-child': { gridColumn: '1 / -1', display: 'grid', gap: 8 },
  '@container (min-width: 1080px)': { '& > div > :last-child': { gridArea: '1 / 2 / span 2' } },
});

/**
 * Low padding lets the button fit the row of fixed height, so it can take the place of the plain
 * caption without a jump. Material UI would otherwise set the label in capitals.
 */
const ClearButton = styled(Button)({ paddingBlock: 2, textTransform: 'none' });
