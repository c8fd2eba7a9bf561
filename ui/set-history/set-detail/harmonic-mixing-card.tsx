/*
 * Fetches the harmonic report of a set and shows its share of changes in key, its counts and the
 * changes that clash. The card waits for the query, then spreads the report into Report, which
 * shows a short list of clashes. If there are more, a link opens a dialog with the full list, the
 * short one included. The same row list serves both places.
 */
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Divider from '@mui/material/Divider';
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import type { HarmonicFlaggedTransition, SessionHarmonicReport } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { TitledCard } from '../../kit/cards/titled-card';
import { useText } from '../../locales/use-text';
import { InKeyRing } from '../in-key-ring';
import { useSessionHarmonicReport } from '../set-history-queries';
import { FlaggedTransitionRow } from './flagged-transition-row';

/**
 * Keeps the card short; the link and the dialog take over beyond this number.
 */
const FLAGGED_SHOWN = 8;

/** How well the tracks of the set go with each other by their keys. */
export function HarmonicMixingCard({ setId }: { setId: string }) {
  const text = useText();
  return (
    <TitledCard title={text('harmonic-mixing')}>
      <Answer query={useSessionHarmonicReport(setId)} placeholder={120}>
        {(report) => <Report {...report} />}
      </Answer>
    </TitledCard>
  );
}

/**
 * The share and the counts are shown as the report gives them. Only the flagged list is worked on
 * here, and its order is kept, so the card shows the first clashes of the report and not a
 * selection of the worst.
 */
function Report({ inKey, outOfKey, unknown, inKeyPct, totalTransitions, flagged }: SessionHarmonicReport) {
  const text = useText();
  // This opens the dialog and does not lengthen the list in the card, which stays cut behind it.
  const [areAllShown, showAll] = useState(false);
  // With 11 flagged changes this is 3, and the link offers 3 more. With 8 it is 0, and with fewer
  // it is negative, so the link appears only above 0.
  const hidden = flagged.length - FLAGGED_SHOWN;
  return (
    <>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 3 }}>
        <InKeyRing percent={inKeyPct} />
        <div>
          <Typography>{text('set.transitions', { inKey, outOfKey, unknown })}</Typography>
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text('set.transition-count', { count: totalTransitions })}
          </Typography>
        </div>
      </Stack>
      {flagged.length > 0 && (
        <>
          <Typography variant="caption" component="h3" sx={{ marginTop: 2, color: 'text.secondary' }}>
            {text('set.out-of-key')}
          </Typography>
          <FlaggedTransitions transitions={flagged.slice(0, FLAGGED_SHOWN)} />
        </>
      )}
      {hidden > 0 && (
        <Link component="button" variant="body2" onClick={() => showAll(true)} sx={{ alignSelf: 'start' }}>
          {text('set.more-out-of-key', { count: hidden })}
        </Link>
      )}
      <Dialog open={areAllShown} fullWidth maxWidth="md" onClose={() => showAll(false)}>
        <DialogTitle>{text('set.all-out-of-key', { count: flagged.length })}</DialogTitle>
        <DialogContent>
          <FlaggedTransitions transitions={flagged} />
        </DialogContent>
        <DialogActions>
          <Button size="small" color="secondary" onClick={() => showAll(false)}>
            {text('close')}
          </Button>
        </DialogActions>
      </Dialog>
    </>
  );
}

/**
 * Keys by place are enough here, as the rows hold no state of their own and are neither sorted nor
 * filtered.
 */
function FlaggedTransitions({ transitions }: { transitions: HarmonicFlaggedTransition[] }) {
  return (
    <Stack divider={<Divider />}>
      {transitions.map((transition, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same change may come again in a set
        <FlaggedTransitionRow key={place} {...transition} />
      ))}
    </Stack>
  );
}
