/*
 * Lets the user narrow the counted sets to one kind or widen them to all. The choice lives in the
 * shared UI store, not in the component, so other readers of that store see the same one. A click
 * passes the stored visibility and the chip to visibilityAfterClick, and its answer is written
 * back.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { ChoiceChip } from '../kit/fields/choice-chip';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { type KindVisibility, useSetHistoryUiStore } from './set-history-store';

const ALL: KindVisibility = { gig: true, prep: true, other: true };
const ONLY = {
  gig: { gig: true, prep: false, other: false },
  prep: { gig: false, prep: true, other: false },
} satisfies Record<string, KindVisibility>;

const isEverything = ({ gig, prep, other }: KindVisibility) => gig && prep && other;

/** A click on the only kind that counts makes all of them count again. */
export function visibilityAfterClick(now: KindVisibility, chip: 'all' | 'gig' | 'prep'): KindVisibility {
  if (chip === 'all') return ALL;
  // With gig and prep on and other off, a click on gig finds prep on, so gig is not alone and
  // ONLY.gig results. A second click finds it alone and gives ALL.
  const isAlone = !isEverything(now) && now[chip] && !now[chip === 'gig' ? 'prep' : 'gig'];
  return isAlone ? ALL : ONLY[chip];
}

/** Chooses the kinds of sets that all set-history screens count. */
export function KindVisibilityToggle({ caption = 'kinds.show' }: { caption?: MessageKey }) {
  const text = useText();
  const { kindVisibility, setKindVisibility } = useSetHistoryUiStore();
  // While all kinds count, gig and prep are true as well, so isAll keeps their chips unlit.
  const isAll = isEverything(kindVisibility);
  const chips = [
    { chip: 'all', color: 'primary', isOn: isAll },
    { chip: 'gig', color: 'success', isOn: !isAll && kindVisibility.gig },
    { chip: 'prep', color: 'info', isOn: !isAll && kindVisibility.prep },
  ] as const;
  return (
    <Stack role="group" aria-label={text('kinds')} direction="row" sx={{ alignItems: 'center', gap: 1 }}>
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {text(caption)}
      </Typography>
      {chips.map(({ chip, color, isOn }) => (
        <ChoiceChip
          key={chip}
          label={text(`kinds.${chip}`)}
          color={color}
          isOn={isOn}
          onClick={() => setKindVisibility(visibilityAfterClick(kindVisibility, chip))}
        />
      ))}
    </Stack>
  );
}
