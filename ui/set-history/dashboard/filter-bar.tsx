/*
 * Shows the filters of the set history dashboard: the time range and the visible kinds on one
 * side, the DJ programs on the other. The choices live in `useSetHistoryUiStore`, not in these
 * components, so whatever else reads that store follows them. The programs come from a query, and
 * their chips appear only when there is a real choice.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { Placeholder } from '../../kit/answers/placeholder';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { OneOf } from '../../kit/fields/one-of';
import { useText } from '../../locales/use-text';
import { KindVisibilityToggle } from '../kind-visibility-toggle';
import { useInstalledDjApps } from '../set-history-queries';
import { useSetHistoryUiStore } from '../set-history-store';
import { SET_HISTORY_RANGES } from '../time/time-window';

export function FilterBar() {
  return (
    <Stack
      direction="row"
      sx={{ alignItems: 'center', justifyContent: 'space-between', flexWrap: 'wrap', columnGap: 3, rowGap: 1 }}
    >
      <Stack direction="row" sx={{ alignItems: 'center', flexWrap: 'wrap', columnGap: 3, rowGap: 1 }}>
        <SetHistoryRangeToggle />
        <KindVisibilityToggle />
      </Stack>
      <DjAppFilterChips />
    </Stack>
  );
}

function SetHistoryRangeToggle() {
  const text = useText();
  // Value and setter come from the same store, so the control keeps no copy of the range that
  // could drift from it.
  const { range, setRange } = useSetHistoryUiStore();
  return (
    <OneOf
      label={text('range')}
      value={range}
      choices={SET_HISTORY_RANGES.map((one) => [one, text(`range.${one}`)])}
      onChange={setRange}
    />
  );
}

/** There is something to choose only with sets of more than one program. */
function DjAppFilterChips() {
  const text = useText();
  const { data: programs, isPending } = useInstalledDjApps();
  // An empty `djAppIds` stands for all programs: it lights the first chip, and clicking that chip
  // empties the list again.
  const { djAppIds, setDjAppIds, toggleDjAppId } = useSetHistoryUiStore();
  // A query that failed without data counts as an empty list and hides the row, so the
  // placeholders below are for the pending state alone. One program hides it too; two show it.
  if (!isPending && (programs ?? []).length < 2) return null;

  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1 }}>
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {text('dj-apps')}
      </Typography>
      {programs ? (
        <>
          <ChoiceChip label={text('dj-apps.all')} isOn={djAppIds.length === 0} onClick={() => setDjAppIds([])} />
          {programs.map(({ id, name }) => (
            <ChoiceChip key={id} label={name} isOn={djAppIds.includes(id)} onClick={() => toggleDjAppId(id)} />
          ))}
        </>
      ) : (
        <>
          <Placeholder width={64} height={24} />
          <Placeholder width={64} height={24} />
        </>
      )}
    </Stack>
  );
}
