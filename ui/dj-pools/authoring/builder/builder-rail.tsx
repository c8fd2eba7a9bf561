/*
 * Turns the state of the recipe builder into five rows with a dot and a label, and a caption under
 * those being worked on. useRowStatuses derives the rows from the capture stages, the phase, the
 * teaching and the last result, and then lets a call for help overrule one of them. Nothing is
 * stored here, so the rail follows the store.
 */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useAuthoringText } from '../texts/use-authoring-text';
import { type HelpReason, type StageStatus, useRecipeBuilder } from './recipe-builder';
import { StatusDot, type WorkStatus } from './status-dot';

/**
 * The order is the order on screen. 'verifying' has to stay last, because its row draws no line to
 * a next dot. The names are also part of the text keys and test ids.
 */
const ROWS = ['signing-in', 'searching', 'reading', 'writing', 'verifying'] as const;
type Row = (typeof ROWS)[number];

/** The way of the builder, and where it is. */
export function BuilderRail({ pool, help }: { pool: string; help: HelpReason | undefined }) {
  const words = useAuthoringText();
  const statuses = useRowStatuses(help);
  // After a failure the writing row is idle again, and the hint that it takes a minute would
  // promise work that is not going on.
  const hasFailed = useRecipeBuilder(({ phase }) => phase === 'error');
  return (
    <div data-testid="recipe-builder-rail">
      {ROWS.map((row) => {
        const status = statuses[row];
        const label = words(`build.${row}`, { pool });
        return (
          <Box
            key={row}
            data-testid={`recipe-builder-row-${row}`}
            sx={{
              display: 'flex',
              gap: 1.5,
              paddingBottom: 1.5,
              // The line runs from dot to dot.
              background: (theme) =>
                row === 'verifying'
                  ? 'none'
                  : `linear-gradient(${theme.palette.divider}, ${theme.palette.divider}) 3px 8px / 2px 100% no-repeat`,
            }}
          >
            <StatusDot status={status} label={label} />
            <div>
              <Typography
                variant="body2"
                sx={{
                  color: status === 'idle' ? 'text.secondary' : undefined,
                  fontWeight: status === 'working' ? 700 : undefined,
                }}
              >
                {label}
              </Typography>
              {status === 'working' && <Caption row={row} pool={pool} />}
            </div>
          </Box>
        );
      })}
      {statuses.writing === 'idle' && !hasFailed && (
        <Typography variant="caption">{words('build.takes-a-minute')}</Typography>
      )}
    </div>
  );
}

function Caption({ row, pool }: { row: Row; pool: string }) {
  const words = useAuthoringText();
  const isTaught = useRecipeBuilder(({ teachState }) => teachState === 'verifying');
  const key = row === 'verifying' && isTaught ? 'build.verifying-taught' : (`build.${row}-now` as const);
  return (
    <Typography variant="caption" component="p" sx={{ color: 'text.secondary' }}>
      {words(key, { pool })}
    </Typography>
  );
}

function useRowStatuses(help: HelpReason | undefined): Record<Row, WorkStatus> {
  const { stageStatuses, phase, teachState, result } = useRecipeBuilder();
  // The first test search counts as writing: the verifying row stays idle until there is a result,
  // unless a taught recipe is being checked.
  const isWriting = phase === 'authoring' || phase === 'validating';
  const statuses: Record<Row, WorkStatus> = {
    'signing-in': statusOf(stageStatuses.login, stageStatuses['post-login']),
    searching: statusOf(stageStatuses['search-typed']),
    reading: statusOf(stageStatuses.results),
    writing: isWriting ? 'working' : phase === 'preview' ? 'verified' : 'idle',
    verifying: teachState === 'verifying' ? 'working' : result ? (result.ok ? 'verified' : 'needs-you') : 'idle',
  };
  if (!help) return statuses;
  // Help overrules what the stages say: with 'captcha' the searching row asks for the user even if
  // its picture was captured.
  return { ...statuses, [help === 'wrong-match' ? 'verifying' : 'searching']: 'needs-you' };
}

/**
 * An error outweighs the rest. With login captured and post-login still pending, neither `every`
 * holds, so the row reads 'working' and does not drop back to idle between two stages.
 */
function statusOf(...stages: StageStatus[]): WorkStatus {
  if (stages.includes('errored')) return 'needs-you';
  if (stages.every((stage) => stage === 'captured')) return 'verified';
  return stages.every((stage) => stage === 'pending') ? 'idle' : 'working';
}
