/*
 * Lets the user say what type a set is, and shows the detected type as long as the user has not.
 * The stored metadata holds both the detected kind and an override, and the override wins. Chips
 * and the reset link go through the same function, which saves a new override or null.
 */
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { SetKind } from '../../../common/set-history';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useSetMetadataMutation } from '../set-history-changes';
import { useSetMetadata } from '../set-history-queries';

/**
 * "unknown" is not on offer: a set of that kind leaves both chips off.
 */
const CHOICES = [
  { kind: 'gig', color: 'success' },
  { kind: 'prep', color: 'info' },
] as const;

/** Whether the set was a gig or a preparation: found out by the application unless the user knows better. */
export function SetTypeControl({ setId }: { setId: string }) {
  const text = useText();
  const { data: metadata } = useSetMetadata(setId);
  const { mutate, isPending } = useSetMetadataMutation();
  // While the metadata is loading there is no override and the kind is unknown, so neither chip is
  // on.
  const override = metadata?.kindOverride ?? null;
  const autoKind = metadata?.autoKind ?? 'unknown';
  // An override of "gig" over a detected "prep" gives "gig"; after a reset to null it is "prep"
  // again.
  const current = override ?? autoKind;

  // Null takes the override away and brings the detected kind back.
  const choose = (kindOverride: SetKind | null) => {
    // One change at a time: a choice made while another is being saved is dropped, not queued.
    if (isPending) return;
    // This handler is passed to mutate and not to the hook, so it does not run if the control is
    // unmounted before the answer comes.
    const onError = (error: Error) =>
      showNotice(text('set.not-changed', { message: explainFailure(error, text) }), 'error');
    mutate({ setId, patch: { kindOverride } }, { onError });
  };

  // Clicking the chip that is already on saves nothing. A detected "gig" thus stays detected and
  // does not become an override by a click on "gig".
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1 }}>
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {text('set.type')}
      </Typography>
      {CHOICES.map(({ kind, color }) => (
        <ChoiceChip
          key={kind}
          label={text(`set.type.${kind}`)}
          color={color}
          isOn={current === kind}
          disabled={isPending}
          onClick={() => current !== kind && choose(kind)}
        />
      ))}
      {override ? (
        <Tooltip describeChild title={text('set.type.auto-kind', { kind: text(`set.type.${autoKind}`) })}>
          <Link
            component="button"
            variant="caption"
            disabled={isPending}
            onClick={() => choose(null)}
            sx={{ '&:disabled': { opacity: 0.5, cursor: 'default' } }}
          >
            {text('set.type.reset')}
          </Link>
        </Tooltip>
      ) : (
        <Typography variant="caption" sx={{ color: 'text.secondary' }}>
          {text('set.type.detected')}
        </Typography>
      )}
    </Stack>
  );
}
