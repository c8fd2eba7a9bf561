/*
 * Draws the neighbours of a track as discs on a circle around it, each joined to the centre by a
 * line and linked to its own history. The outer component settles the colour, the title and the
 * message for an empty list; the inner one works out the places and draws. SVG paints in the order
 * of its elements, so the lines come first and the discs cover their ends.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { ComponentType } from 'react';
import { Link } from 'react-router';
import type { MixFlowEdge } from '../../../common/played-tracks';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { trackHistoryAddress } from '../track-lists/track-links';

/**
 * In units of the view box, not in pixels: the drawing grows with its card, up to 360 pixels wide.
 */
const SIZE = 300;
const CENTRE = SIZE / 2;
/**
 * The largest disc has a radius of 20, or 21.5 with its backing, so it reaches 131.5 from the
 * centre and stays within the 150 that there are.
 */
const ORBIT = 110;
/**
 * Twelve discs stand 30 degrees apart, about 57 units between their centres, so even two of the
 * largest, 43 units together, do not touch. More would need a wider orbit or smaller discs.
 */
const MOST_DRAWN = 12;
/**
 * The least opacity, so that a rare neighbour does not fade away next to a very frequent one.
 */
const WEAKEST = 0.18;

interface MixFlowGraphProps {
  direction: 'before' | 'after';
  Icon: ComponentType<SvgIconProps>;
  /** The most frequent first. */
  neighbours: MixFlowEdge[];
  /** Also counts those that are not in the list. */
  total: number;
}

/** The tracks that the DJ usually plays right before or after this one, around it. */
export function MixFlowGraph({ direction, Icon, neighbours, total }: MixFlowGraphProps) {
  const text = useText();
  // Also set as the text colour around the drawing, from where lines and discs take it as
  // currentColor.
  const color = direction === 'after' ? 'primary' : 'secondary';
  return (
    <TitledCard
      title={
        <Stack component="span" direction="row" sx={{ alignItems: 'center', gap: 1 }}>
          <Icon fontSize="small" color={color} />
          {text(`mix-flow.${direction}`, { total })}
        </Stack>
      }
      help={neighbours.length > 0 ? text(`mix-flow.${direction}.help`) : undefined}
    >
      {neighbours.length > 0 ? (
        <Stack sx={{ alignItems: 'center', color: `${color}.main` }}>
          <Neighbours direction={direction} neighbours={neighbours} />
          <Typography variant="caption" sx={{ color: 'text.secondary' }}>
            {text('mix-flow.hint')}
          </Typography>
        </Stack>
      ) : (
        <ListMessage>{text('mix-flow.none')}</ListMessage>
      )}
    </TitledCard>
  );
}

function Neighbours({ direction, neighbours }: Pick<MixFlowGraphProps, 'direction' | 'neighbours'>) {
  const text = useText();
  // The cut keeps the most frequent only because the list is sorted. The length is that of the cut
  // list, which spreads even a few discs over the full circle.
  const drawn = neighbours.slice(0, MOST_DRAWN).map((neighbour, place, { length }) => {
    // Measured against the highest count. With counts of 8 and 1 the second has a share of 0.125:
    // its radius is 13, and its opacity is raised to 0.18.
    const share = neighbour.count / Math.max(...neighbours.map(({ count }) => count));
    // Starts at the top and goes clockwise, as y grows downwards in SVG. The second of four has a
    // quarter turn, so it lies at x 260 and y 150, right of the centre.
    const angle = (place / length) * 2 * Math.PI;
    return {
      ...neighbour,
      x: CENTRE + ORBIT * Math.sin(angle),
      y: CENTRE - ORBIT * Math.cos(angle),
      radius: 12 + 8 * share,
      strength: Math.max(WEAKEST, share),
    };
  });
  return (
    <Box
      component="svg"
      viewBox={`0 0 ${SIZE} ${SIZE}`}
      sx={{ width: '100%', maxWidth: 360, '& .disc': { fill: 'var(--mui-palette-background-paper)' } }}
    >
      {drawn.map(({ otherTrackId, x, y, strength }) => (
        <line
          key={otherTrackId}
          x1={CENTRE}
          y1={CENTRE}
          x2={x}
          y2={y}
          stroke="currentColor"
          strokeWidth={1.5}
          opacity={strength}
        />
      ))}
      <circle className="disc" cx={CENTRE} cy={CENTRE} r={22} />
      <text x={CENTRE} y={CENTRE} textAnchor="middle" dominantBaseline="central" fontSize={12} fill="currentColor">
        {text('mix-flow.this')}
      </text>
      {drawn.map(({ otherTrackId, title, artist, count, x, y, radius, strength }) => (
        <Tooltip
          key={otherTrackId}
          arrow
          title={
            <>
              <div>{title || text('untitled')}</div>
              <div>{artist || '—'}</div>
              <div>{text(`mix-flow.${direction}.times`, { count })}</div>
            </>
          }
        >
          <Link to={trackHistoryAddress(otherTrackId)} aria-label={title || text('untitled')}>
            {/* Hides the end of the line behind a disc that is not quite opaque. */}
            <circle className="disc" cx={x} cy={y} r={radius + 1.5} />
            <circle cx={x} cy={y} r={radius} fill="currentColor" opacity={strength} />
          </Link>
        </Tooltip>
      ))}
    </Box>
  );
}
