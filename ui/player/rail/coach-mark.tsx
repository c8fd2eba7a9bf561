/*
 * Draws a small card with a hint and a close button, until the flag in the preferences store says
 * that it has been seen.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import Paper from '@mui/material/Paper';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { FormattedMessage } from 'react-intl';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { InCardCorner } from '../../kit/cards/floating-card';
import { COMMAND_KEY } from '../../kit/command-key';
import { useText } from '../../locales/use-text';

/** Tells of the digit keys, until it is closed for good. */
export function CoachMark() {
  const text = useText();
  // Without a selector the hook subscribes to the whole store, so a change of another preference
  // renders this again too.
  const { hasSeenRailCoachMark, dismissRailCoachMark } = useDjPreferencesStore();
  // Stands after the hooks, which React needs in the same order on each render.
  if (hasSeenRailCoachMark) return null;
  // Only the first plus sign is taken out of COMMAND_KEY, as replace stops after one match when it
  // is given a string.
  return (
    <InCardCorner>
      <Paper
        variant="outlined"
        sx={{ display: 'flex', alignItems: 'flex-start', gap: 1, maxWidth: 360, padding: 1, boxShadow: 8 }}
      >
        <Typography variant="caption">
          <FormattedMessage
            id="rail.coach-mark"
            values={{ b: (words: ReactNode) => <b>{words}</b>, command: COMMAND_KEY.replace('+', '') }}
          />
        </Typography>
        <IconButton size="small" aria-label={text('rail.dismiss-coach-mark')} onClick={dismissRailCoachMark}>
          <CloseRounded fontSize="small" />
        </IconButton>
      </Paper>
    </InCardCorner>
  );
}
