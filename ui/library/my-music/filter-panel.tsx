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
import UnfoldLessRounded from '@mui/icons-material/UnfoldLessRounded';
import UnfoldMoreRounded from '@mui/icons-material/UnfoldMoreRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import type SvgIcon from '@mui/material/SvgIcon';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { FormattedNumber } from 'react-intl';
import { SearchField } from '../../kit/search-field';
import { useTableStore } from '../../kit/table/table-store';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { FileTypeMenu } from './file-type-menu';
import { FilterToggle } from './filter-toggle';
import { TABLE_ID } from './table-id';
import { type CountedFilter, EVERYTHING, type TrackChoice, type TrackCounts } from './track-filters';

const HEADER_ID = 'FILTER';

type FilterButton = [filter: CountedFilter, label: MessageKey, Icon: typeof SvgIcon];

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
  onChoose: (choice: TrackChoice) => void;
  /** Absent until the whole library is there. */
  counts: TrackCounts | undefined;
}

/** The search and the filters above the table. Folded away they stay in force, and one line tells of them. */
export function FilterPanel(props: FilterPanelProps) {
  const { searchQuery, onSearchChange, choice, onChoose, counts } = props;
  const text = useText();
  const isFolded = useTableStore(({ tables }) => tables[TABLE_ID]?.collapsedHeaders[HEADER_ID] ?? false);
  const activeCount = choice.fileTypes.length + (choice.filter ? 1 : 0);
  const clearLabel = text('filter.clear', { count: activeCount });

  const toggles = (buttons: FilterButton[]) =>
    buttons.map(([filter, label, Icon]) => (
      <FilterToggle
        key={filter}
        Icon={Icon}
        label={text(label)}
        count={counts?.filters[filter]}
        selected={choice.filter === filter}
        onClick={() => onChoose({ ...choice, filter: choice.filter === filter ? null : filter, value: null })}
      />
    ));

  return (
    <Stack direction="row" sx={{ flexShrink: 0, alignItems: 'flex-start', gap: 1, marginBottom: 1.5 }}>
      <Stack direction="row" sx={{ flexGrow: 1, flexWrap: 'wrap', alignItems: 'center', columnGap: 2.5, rowGap: 1 }}>
        {isFolded ? (
          searchQuery && (
            <Stack direction="row" sx={{ alignItems: 'center', gap: 0.5 }}>
              <SearchRounded fontSize="small" />
              <Typography variant="body2">{text('filter.active-search', { query: searchQuery })}</Typography>
              <IconButton size="small" aria-label={text('clear-search')} onClick={() => onSearchChange('')}>
                <CloseRounded fontSize="inherit" />
              </IconButton>
            </Stack>
          )
        ) : (
          <>
            <SearchField
              label={text('search-tracks')}
              value={searchQuery}
              onChange={(event) => onSearchChange(event.target.value)}
              onClear={() => onSearchChange('')}
              analyticsContext="my_music"
              // Stays open: whatever stands beside it would move with it.
              className=""
            />
            <FilterGroup label={text('filter.missing')}>{toggles(MISSING)}</FilterGroup>
            <FilterGroup label={text('filter.other')}>
              {toggles(OTHER)}
              <FileTypeMenu
                chosen={choice.fileTypes}
                counts={counts?.fileTypes}
                onChoose={(fileTypes) => onChoose({ ...choice, fileTypes })}
              />
            </FilterGroup>
          </>
        )}
        {activeCount > 0 && (
          <Button
            size="small"
            startIcon={isFolded ? <FilterListRounded /> : <CloseRounded />}
            endIcon={isFolded && <CloseRounded />}
            aria-label={clearLabel}
            onClick={() => onChoose(EVERYTHING)}
          >
            {isFolded ? text('filter.active', { count: activeCount }) : clearLabel}
          </Button>
        )}
        <Typography variant="body2" sx={{ marginInlineStart: 'auto', color: 'text.secondary' }}>
          {text('total-tracks')}{' '}
          <Box component="b" sx={{ color: 'text.primary' }}>
            {counts && <FormattedNumber value={counts.total} />}
          </Box>
        </Typography>
      </Stack>
      <Tooltip title={text(isFolded ? 'filter.expand' : 'filter.collapse')}>
        <IconButton
          size="small"
          aria-expanded={!isFolded}
          onClick={() => useTableStore.getState().toggleHeaderVisibility(TABLE_ID, HEADER_ID)}
        >
          {isFolded ? <UnfoldMoreRounded fontSize="small" /> : <UnfoldLessRounded fontSize="small" />}
        </IconButton>
      </Tooltip>
    </Stack>
  );
}

function FilterGroup({ label, children }: { label: string; children: React.ReactNode }) {
  return (
    <Stack
      component="fieldset"
      direction="row"
      sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 0.5, margin: 0, padding: 0, border: 0 }}
    >
      <Typography
        component="legend"
        variant="body2"
        sx={{ float: 'left', marginInlineEnd: 0.5, color: 'text.secondary' }}
      >
        {label}
      </Typography>
      {children}
    </Stack>
  );
}
