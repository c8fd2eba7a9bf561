/*
 * Shows how much of the mixing was in key: a ring with the average, the number of sets scored, and
 * below them some of the least harmonic sets as links. The summary comes from one query and is
 * spread into the props of the inner component. Which sets are listed, and in what order, is
 * settled by the answer; here the list is only cut short.
 */
import ButtonBase from '@mui/material/ButtonBase';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { Link } from 'react-router';
import type { LeastHarmonicSet, WindowHarmonicSummary } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { InKeyRing } from '../in-key-ring';
import { setAddress } from '../set-address';
import { useWindowHarmonicSummary } from '../set-history-queries';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatZoneDate } from '../time/zone-time';

const SETS_SHOWN = 5;

/** How well the tracks of the sets go with each other by their keys. */
export function WindowHarmonicCard() {
  const text = useText();
  return (
    <TitledCard title={text('harmonic-mixing')} help={text('harmonic-mixing.help')}>
      <Answer query={useWindowHarmonicSummary()} placeholder={280}>
        {(summary) => <Summary {...summary} />}
      </Answer>
    </TitledCard>
  );
}

/**
 * The heading appears only together with rows, so an empty list leaves the ring and the count
 * alone. FormattedMessage takes the place of text here because b is a function that wraps a part
 * of the message in a strong element. A list shorter than the limit is shown whole.
 */
function Summary({ avgInKeyPct, totalSessionsScored, leastHarmonic }: WindowHarmonicSummary) {
  const text = useText();
  return (
    <>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2 }}>
        <InKeyRing percent={avgInKeyPct} caption={text('harmonic-mixing.in-key')} />
        <Typography variant="body2">
          <FormattedMessage
            id="harmonic-mixing.average"
            values={{ count: totalSessionsScored, b: (count) => <strong>{count}</strong> }}
          />
        </Typography>
      </Stack>
      {leastHarmonic.length > 0 && (
        <Typography variant="caption" component="h3" sx={{ marginTop: 2, color: 'text.secondary' }}>
          {text('harmonic-mixing.needing-work')}
        </Typography>
      )}
      {leastHarmonic.slice(0, SETS_SHOWN).map((set) => (
        <SetRow key={set.setId} {...set} />
      ))}
    </>
  );
}

/**
 * The percentage is already on a scale to 100 and is only rounded for the text. The colour goes by
 * the unrounded value: 49.6 reads as 50 but gets the error colour, while exactly 50 gets the
 * warning. The whole row is one link, and its day is told in the home zone.
 */
function SetRow({ setId, startedAt, inKeyPct, totalTransitions }: LeastHarmonicSet) {
  const text = useText();
  const homeZone = useHomeTimeZone();
  return (
    <ButtonBase
      component={Link}
      to={setAddress(setId)}
      sx={{
        justifyContent: 'space-between',
        padding: 0.75,
        borderRadius: 0.5,
        '&:hover': { backgroundColor: 'action.hover' },
      }}
    >
      <Typography variant="body2">{formatZoneDate(startedAt, homeZone)}</Typography>
      <Typography variant="body2" color={inKeyPct >= 50 ? 'warning' : 'error'}>
        {text('harmonic-mixing.set', { percent: Math.round(inKeyPct), count: totalTransitions })}
      </Typography>
    </ButtonBase>
  );
}
