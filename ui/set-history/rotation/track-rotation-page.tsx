/*
 * Asks for the four rotation buckets in one query and stacks a panel for each, from rising to
 * retired. BUCKETS sets that order for the panels and for the placeholders shown in their stead.
 * Each panel gets its list of tracks and, separately, its total from the same answer.
 */
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { Answer } from '../../kit/answers/answer';
import { Placeholder } from '../../kit/answers/placeholder';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { useRotationBuckets } from '../set-history-queries';
import { BucketPanel } from './bucket-panel';

/**
 * Passed to the query as its limit; the totals tell the panels whether there are more tracks.
 */
const ROWS_SHOWN = 100;

/**
 * The status and the field of the answer are spelled differently, as in in_rotation and
 * inRotation, so both are kept side by side.
 */
const BUCKETS = [
  { name: 'rising', list: 'rising' },
  { name: 'in_rotation', list: 'inRotation' },
  { name: 'declining', list: 'declining' },
  { name: 'retired', list: 'retired' },
] as const;

/** Which tracks are played more and more, which less, and which no longer. */
export default function TrackRotationPage() {
  const text = useText();
  const placeholders = BUCKETS.map(({ name }) => <Placeholder key={name} height={120} />);
  return (
    <>
      <PageHeader description={text('rotation.description')} />
      <Stack sx={{ gap: 2, paddingBottom: 4 }}>
        <Tooltip arrow title={text('rotation.help')}>
          <Typography sx={{ alignSelf: 'start', color: 'text.secondary', cursor: 'help' }}>
            {text('rotation.explanation')}
          </Typography>
        </Tooltip>
        <Answer query={useRotationBuckets(ROWS_SHOWN)} placeholder={placeholders}>
          {(buckets) =>
            BUCKETS.map(({ name, list }) => (
              <BucketPanel key={name} name={name} tracks={buckets[list]} total={buckets.totals[list]} />
            ))
          }
        </Answer>
      </Stack>
    </>
  );
}
