/*
 * Shows how many tracks, genres and folders were added in a chosen period. The selector is handed
 * to the card itself, outside `Answer`, so it does not depend on how the query fares. A choice is
 * logged and passed up through `onRangeChange`; the caller then sends the new range back down,
 * with the query for it.
 */
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UseQueryResult } from '@tanstack/react-query';
import type { NewestAdditions, TimeRange } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { TitledCard } from '../kit/cards/titled-card';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';

/**
 * In the order of the menu. The type checks that these are time ranges, not that none is left out,
 * so a new `TimeRange` must be added here by hand, along with its `additions.` text.
 */
const TIME_RANGES: TimeRange[] = ['7d', '30d', '90d', '6m', '1y', 'all'];
/**
 * Both fields of the answer and ends of text keys.
 */
const FIGURES = ['newTracks', 'newGenres', 'newFolders'] as const;

interface NewestAdditionsCardProps {
  query: UseQueryResult<NewestAdditions>;
  range: TimeRange;
  onRangeChange: (range: TimeRange) => void;
}

/** What has come into the library lately. */
export function NewestAdditionsCard({ query, range, onRangeChange }: NewestAdditionsCardProps) {
  const text = useText();
  return (
    <TitledCard
      title={text('additions')}
      help={text('additions.help')}
      action={<TimeRangeSelect range={range} onChange={onRangeChange} />}
    >
      <Answer query={query} placeholder={100}>
        {(additions) => (
          <Stack direction="row" sx={{ flexGrow: 1, alignItems: 'center', justifyContent: 'space-around' }}>
            {FIGURES.map((figure) => (
              <Stack key={figure} sx={{ alignItems: 'center' }}>
                <Typography variant="h2" component="p">
                  {text('count', { count: additions[figure] })}
                </Typography>
                <Typography variant="body2" sx={{ color: 'text.secondary' }}>
                  {text(`additions.${figure}`)}
                </Typography>
              </Stack>
            ))}
          </Stack>
        )}
      </Answer>
    </TitledCard>
  );
}

/**
 * Holds no state: the new choice shows once the caller has passed it back as `range`.
 */
function TimeRangeSelect({ range, onChange }: { range: TimeRange; onChange: (range: TimeRange) => void }) {
  const text = useText();
  return (
    <Select
      size="small"
      value={range}
      aria-label={text('additions.range')}
      onChange={({ target }) => {
        analytics.logDashboardTimeRangeChange(target.value);
        onChange(target.value);
      }}
    >
      {TIME_RANGES.map((one) => (
        <MenuItem key={one} value={one}>
          {text(`additions.${one}`)}
        </MenuItem>
      ))}
    </Select>
  );
}
