/*
 * Shows the playing time of the library in days, with the remaining hours and minutes below and
 * the number of tracks that have a duration.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UseQueryResult } from '@tanstack/react-query';
import type { LibraryDurationStats } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { TitledCard } from '../kit/cards/titled-card';
import { useText } from '../locales/use-text';

/**
 * No sum is done here: the parts must come already split, so that 51 hours and 20 minutes arrive
 * as 2 days, 3 hours and 20 minutes. `Answer` calls the function once there is data, so the fields
 * can be taken apart without a check.
 */
export function LibraryDurationCard({ query }: { query: UseQueryResult<LibraryDurationStats> }) {
  const text = useText();
  return (
    <TitledCard title={text('library-duration')} help={text('library-duration.help')}>
      <Answer query={query} placeholder={100}>
        {({ totalDays, remainderHours: hours, remainderMinutes: minutes, tracksWithDuration }) => (
          <Stack sx={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center' }}>
            <Typography variant="h2" component="p">
              {text('library-duration.days', { count: totalDays })}
            </Typography>
            <Typography variant="h5" component="p">
              {text('library-duration.rest', { hours, minutes })}
            </Typography>
            <Typography variant="caption" sx={{ color: 'text.secondary' }}>
              {text('library-duration.tracks', { count: tracksWithDuration })}
            </Typography>
          </Stack>
        )}
      </Answer>
    </TitledCard>
  );
}
