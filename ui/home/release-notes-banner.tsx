/*
 * Shows a notice about the latest release, with a button that dismisses it and a link to the
 * changelog. The user preferences decide whether it shows, and are asked by version. Following the
 * link does not dismiss it here.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import IconButton from '@mui/material/IconButton';
import Link from '@mui/material/Link';
import { Link as RouterLink } from 'react-router';
import { latestRelease } from '../changelog/release-notes';
import { useUserPreferencesStore } from '../config/user-preferences';
import { useText } from '../locales/use-text';

/** Tells of a new version until the user has seen enough of it. */
export function ReleaseNotesBanner() {
  const text = useText();
  const { shouldShowChangelog, dismissChangelog } = useUserPreferencesStore();
  // The hooks stand above this return because React needs the same ones to run at each render.
  if (!latestRelease || !shouldShowChangelog(latestRelease.version)) return null;
  // `summary` is looked up as a text key, not shown as it is.
  const { version, summary } = latestRelease;
  return (
    <Alert
      severity="info"
      variant="outlined"
      action={
        <IconButton size="small" aria-label={text('release-notes.dismiss')} onClick={() => dismissChangelog(version)}>
          <CloseRounded fontSize="inherit" />
        </IconButton>
      }
      sx={{ flexShrink: 0, marginBottom: 2 }}
    >
      <AlertTitle>{text('release-notes.title', { version })}</AlertTitle>
      {text(summary)}{' '}
      <Link component={RouterLink} to="/changelog" underline="always">
        {text('release-notes.all')}
      </Link>
    </Alert>
  );
}
