/*
 * Lists pairs of sets with the share and the number of tracks they have in common, and puts the
 * average beside the title. One query feeds both places. The pairs keep the order of the answer,
 * five to a page, and each names its two sets by linked days.
 */
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { Link as RouterLink } from 'react-router';
import type { SetSimilarity, SetSimilarityPair } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { ShareBar } from '../../kit/cards/share-bar';
import { TitledCard } from '../../kit/cards/titled-card';
import { PagerBar, usePager } from '../../kit/fields/pager';
import { useText } from '../../locales/use-text';
import { setAddress } from '../set-address';
import { useSetSimilarity } from '../set-history-queries';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatDayHeading } from '../time/zone-time';

const PAGE_SIZE = 5;

/** How much the DJ repeats from one set to another. */
export function SetSimilarityCard() {
  const text = useText();
  // Held in a variable because it is used twice: the title area reads the data directly and stays
  // empty until there is some, while the list goes through Answer.
  const query = useSetSimilarity();
  return (
    <TitledCard
      title={text('similarity')}
      help={text('similarity.help')}
      action={query.data && <Average {...query.data} />}
    >
      <Answer query={query} placeholder={280}>
        {({ pairs }) =>
          pairs.length > 0 ? <Pairs pairs={pairs} /> : <ListMessage>{text('similarity.none')}</ListMessage>
        }
      </Answer>
    </TitledCard>
  );
}

/**
 * The average comes as a fraction, so 0.25 becomes 25. It goes into the text unrounded, unlike the
 * percentage of a pair.
 */
function Average({ avgJaccard, sessionCount: sets }: SetSimilarity) {
  const text = useText();
  return (
    <Typography variant="body2" title={text('similarity.compared', { sets })} sx={{ color: 'text.secondary' }}>
      {text('similarity.average', { percent: avgJaccard * 100, sets })}
    </Typography>
  );
}

/**
 * The key of a pair joins both ids, since one set can appear in several pairs. The share is a
 * fraction as well: 0.256 is written as 26, while the bar gets the unrounded 25.6. The pager bar
 * appears only from the sixth pair on.
 */
function Pairs({ pairs }: { pairs: SetSimilarityPair[] }) {
  const text = useText();
  const pager = usePager(pairs, PAGE_SIZE);
  return (
    <>
      <Stack sx={{ gap: 1.5 }}>
        {pager.items.map(({ aSetId, bSetId, aStartedAt, bStartedAt, jaccard, sharedTracks }) => (
          <div key={`${aSetId} ${bSetId}`}>
            <Stack direction="row" sx={{ alignItems: 'baseline', gap: 1, flexWrap: 'wrap' }}>
              <SetLink id={aSetId} startedAt={aStartedAt} />
              <span>↔</span>
              <SetLink id={bSetId} startedAt={bStartedAt} />
              <Typography variant="caption" sx={{ marginInlineStart: 'auto', color: 'text.secondary' }}>
                {text('similarity.shared', { percent: Math.round(jaccard * 100), count: sharedTracks })}
              </Typography>
            </Stack>
            <ShareBar value={jaccard * 100} sx={{ marginTop: 0.5 }} />
          </div>
        ))}
      </Stack>
      {pager.pageCount > 1 && <PagerBar pager={pager} />}
    </>
  );
}

/**
 * Only the start comes in, without the zone of the venue, so the day is told in the home zone. For
 * a set played far away it can differ from the day in the table of recent sets, which considers
 * the venue's zone too.
 */
function SetLink({ id, startedAt }: { id: string; startedAt: Date }) {
  const homeZone = useHomeTimeZone();
  return (
    <Link component={RouterLink} to={setAddress(id)} underline="always" variant="body2">
      {formatDayHeading(startedAt, homeZone)}
    </Link>
  );
}
