/*
 * Draws the library's keys as a Camelot wheel, with a line of totals below. The query's answer
 * names keys with their track counts; these are laid over the fixed list of wheel entries, whose
 * geometry and opacity come from the wheel module. A segment with tracks is a link to the track
 * list filtered by its key, one without is only an image. An empty answer replaces the wheel with
 * a message.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { UseQueryResult } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import { camelotKeyColor } from '../../common/camelot';
import type { KeyShare } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { ListMessage } from '../kit/answers/list-message';
import { TitledCard } from '../kit/cards/titled-card';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { CAMELOT_WHEEL, labelPlace, segmentOpacity, segmentOutline, WHEEL_CENTRE, WHEEL_SIZE } from './camelot-wheel';

interface CamelotWheelCardProps {
  query: UseQueryResult<KeyShare[]>;
  /** Tracks without a key, as far as that is known. */
  missingKeys: number | undefined;
}

/**
 * An unknown number of missing keys counts as 0, which hides the warning in the footer.
 */
export function CamelotWheelCard({ query, missingKeys = 0 }: CamelotWheelCardProps) {
  const text = useText();
  // While the query has no data the length is undefined, which is not 0, so help and subtitle are
  // shown. Only an answer that is an empty list hides them.
  const hasKeys = query.data?.length !== 0;
  return (
    <TitledCard
      title={text('camelot-wheel')}
      help={hasKeys ? text('camelot-wheel.help') : undefined}
      subtitle={hasKeys ? text('camelot-wheel.subtitle') : undefined}
    >
      <Answer query={query} placeholder={460}>
        {(keys) =>
          keys.length > 0 ? (
            <>
              <Wheel keys={keys} />
              <Footer keys={keys} missing={missingKeys} />
            </>
          ) : (
            <ListMessage>{text('camelot-wheel.none')}</ListMessage>
          )
        }
      </Answer>
    </TitledCard>
  );
}

function Wheel({ keys }: { keys: KeyShare[] }) {
  const text = useText();
  const navigate = useNavigate();
  const counts = keys.map(({ count }) => count);
  // Starts from the wheel and not from the answer, so all 24 segments are drawn. A key that the
  // answer lacks finds nothing, and the defaults give it a count and a percentage of 0.
  const segments = CAMELOT_WHEEL.map((entry) => {
    const { count = 0, percentage = 0 } = keys.find(({ key }) => key === entry.key) ?? {};
    return { ...entry, count, percentage };
  });
  const showKey = (key: string) => {
    analytics.logDashboardCamelotKeyClick(key);
    void navigate(`/music/my-music?key=${key}`);
  };

  // The view box cuts 35 units from each side of the 400 wide drawing. The outer ring reaches 155
  // from the centre at 200, that is from 45 to 355, so 10 units stay free around it.
  return (
    <Box
      component="svg"
      viewBox={`35 35 ${WHEEL_SIZE - 70} ${WHEEL_SIZE - 70}`}
      sx={(theme) => ({
        alignSelf: 'center',
        width: '100%',
        maxWidth: 420,
        textAnchor: 'middle',
        dominantBaseline: 'central',
        '& path': { stroke: theme.palette.background.paper, strokeWidth: 2 },
        '& path[role=link]': {
          cursor: 'pointer',
          '&:is(:hover, :focus-visible)': { filter: 'brightness(1.1)', outline: 'none' },
          '&:focus-visible': { stroke: theme.palette.text.primary, strokeWidth: 4 },
        },
        '& .key': { fontSize: 14, fontWeight: 'bold', fill: theme.palette.text.disabled, pointerEvents: 'none' },
        '& .key[data-played]': { fill: '#fff', stroke: 'rgb(0 0 0 / 45%)', strokeWidth: 2.5, paintOrder: 'stroke' },
        '& circle': { fill: theme.palette.action.hover },
        '& .legend': { fontSize: 10, fill: theme.palette.text.secondary },
      })}
    >
      {segments.map((segment) => {
        // The paths are drawn in a first pass and the key names in a second, because SVG paints
        // later elements on top. The names ignore the pointer, so a click on one reaches the
        // segment beneath.
        const { key, count } = segment;
        // An SVG path has no link behaviour of its own, so the role, the place in the tab order
        // and the Enter key are supplied here.
        const link = {
          role: 'link',
          tabIndex: 0,
          onClick: () => showKey(key),
          onKeyDown: ({ key: pressed }: { key: string }) => pressed === 'Enter' && showKey(key),
        };
        // The whole segment is passed along, so the message can use its key, musical name, count
        // and percentage.
        const hint = text(count > 0 ? 'camelot-wheel.key' : 'camelot-wheel.unused-key', segment);
        return (
          <Tooltip key={key} arrow title={hint}>
            <path
              d={segmentOutline(segment)}
              fill={camelotKeyColor(key)}
              opacity={segmentOpacity(count, counts)}
              {...(count > 0 ? link : { role: 'img' })}
            />
          </Tooltip>
        );
      })}
      {segments.map((segment) => (
        <text key={segment.key} className="key" data-played={segment.count > 0 || undefined} {...labelPlace(segment)}>
          {segment.key}
        </text>
      ))}
      <circle cx={WHEEL_CENTRE} cy={WHEEL_CENTRE} r={60} />
      <text className="legend" x={WHEEL_CENTRE} y={WHEEL_CENTRE - 15} fontWeight="bold">
        {text('camelot-wheel.name')}
      </text>
      <text className="legend" x={WHEEL_CENTRE} y={WHEEL_CENTRE + 5}>
        {text('camelot-wheel.inner')}
      </text>
      <text className="legend" x={WHEEL_CENTRE} y={WHEEL_CENTRE + 20}>
        {text('camelot-wheel.outer')}
      </text>
    </Box>
  );
}

/**
 * The first two totals count keys and the third counts tracks. With 40 tracks in 8A and 2 in 5A,
 * it shows 2 minor keys, 0 major keys and 42 tracks.
 */
function Footer({ keys, missing }: { keys: KeyShare[]; missing: number }) {
  const text = useText();
  const countOf = (letter: string) => keys.filter(({ key }) => key.endsWith(letter)).length;
  const tracks = keys.reduce((sum, { count }) => sum + count, 0);
  return (
    <Stack direction="row" sx={{ justifyContent: 'center', flexWrap: 'wrap', columnGap: 2, marginTop: 1 }}>
      <Typography variant="caption">{text('camelot-wheel.minor', { count: countOf('A') })}</Typography>
      <Typography variant="caption">{text('camelot-wheel.major', { count: countOf('B') })}</Typography>
      <Typography variant="caption">{text('camelot-wheel.with-keys', { count: tracks })}</Typography>
      {missing > 0 && (
        <Typography variant="caption" color="warning">
          {text('camelot-wheel.without-keys', { count: missing })}
        </Typography>
      )}
    </Stack>
  );
}
