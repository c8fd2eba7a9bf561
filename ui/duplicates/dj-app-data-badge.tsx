/*
 * Shows a row of program icons for one file, with a tooltip that gives the figures and crates
 * behind them. The badge drops the programs that hold nothing and hands the same shortened list to
 * the icons and the tooltip, so the two agree. The tooltip adds the counts up over the programs,
 * then goes through them one by one with their own counts and crates.
 */
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { DjCrateMembership } from '../../common/dj';
import type { DjAppTrackSummary } from '../../common/duplicates';
import { CrateLine } from '../dj/crates/crate-line';
import { buildCrateTree } from '../dj/crates/crate-tree';
import { DjAppIcon } from '../kit/values/dj-app-icon';
import { DjAppName } from '../kit/values/dj-app-name';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';

/** The pointer needs this long from the icons to what they show. */
const CLOSE_DELAY_MS = 100;

interface DjAppDataBadgeProps {
  programs: DjAppTrackSummary[];
  size: number;
}

/** The DJ programs that hold something for a file. What it is shows under the pointer. */
export function DjAppDataBadge({ programs, size }: DjAppDataBadgeProps) {
  // The three counts are added up, so one crate without cues or loops is enough for an icon, while
  // 0, 0 and 0 drop the program.
  const withData = programs.filter(({ cueCount, loopCount, crateCount }) => cueCount + loopCount + crateCount > 0);
  if (withData.length === 0) return null;
  return (
    <Tooltip
      title={<DjAppData programs={withData} />}
      placement="bottom-start"
      enterDelay={0}
      leaveDelay={CLOSE_DELAY_MS}
      slotProps={{ tooltip: { sx: popover } }}
    >
      <Stack direction="row" spacing={0.5} tabIndex={0}>
        {withData.map(({ djAppSlug }) => (
          <DjAppIcon key={djAppSlug} slug={djAppSlug} size={size} />
        ))}
      </Stack>
    </Tooltip>
  );
}

/**
 * Read only when the badge renders, after the module has run to its end, so it can stand below its
 * use. A long list of crates scrolls inside the 400 pixels.
 */
const popover = {
  maxWidth: 350,
  maxHeight: 400,
  overflow: 'auto',
  padding: 1.5,
  border: '1px solid',
  borderColor: 'divider',
  color: 'text.primary',
  backgroundColor: 'background.paper',
  boxShadow: 8,
};

function DjAppData({ programs }: { programs: DjAppTrackSummary[] }) {
  const text = useText();
  const totalOf = (name: 'cueCount' | 'loopCount' | 'crateCount') =>
    programs.reduce((total, program) => total + program[name], 0);
  // A count of zero gives an empty array, which flatMap drops, so no separator is left over: 3
  // cues, 0 loops and 2 crates make two parts with one dot between them.
  const counted = (counts: [MessageKey, number][]) =>
    counts.flatMap(([name, count]) => (count > 0 ? text(name, { count }) : [])).join(' · ');

  return (
    <Stack spacing={1}>
      <Typography variant="subtitle1">{text('dj-data.title')}</Typography>
      <Typography variant="body2" color="textSecondary">
        {counted([
          ['dj-data.total-cues', totalOf('cueCount')],
          ['dj-data.total-loops', totalOf('loopCount')],
          ['dj-data.total-crates', totalOf('crateCount')],
        ])}
      </Typography>
      {programs.map(({ djAppSlug, djAppName, cueCount, loopCount, crates }) => (
        <div key={djAppSlug}>
          <DjAppName
            slug={djAppSlug}
            name={djAppName}
            details={counted([
              ['dj-data.cues', cueCount],
              ['dj-data.loops', loopCount],
            ])}
          />
          {cratesOf(crates).map((crate) => (
            <CrateLine key={crate.path} crate={crate} indent={3} />
          ))}
        </div>
      ))}
    </Stack>
  );
}

/** The crates of one program, on whichever drive it has them. */
function cratesOf(memberships: DjCrateMembership[]) {
  const placed = memberships.filter(({ cratePath }) => cratePath !== '');
  // All memberships get the same volumePath, on copies, so that the tree cannot part them by
  // drive. The lists of its volumes are then joined into one.
  return buildCrateTree(placed.map((crate) => ({ ...crate, volumePath: '' }))).flatMap(({ volumes }) =>
    [...volumes.values()].flat(),
  );
}
