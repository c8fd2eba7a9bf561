/*
 * Draws a floating card that tells how much space deleted files take up and how many there are.
 * The hook decides when it is time, and this component adds that the user must be signed in. The
 * close button and "later" both just put the notice away, while the main button first leads to the
 * deleted files.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import StorageRounded from '@mui/icons-material/StorageRounded';
import Button from '@mui/material/Button';
import Grow from '@mui/material/Grow';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import { useAuthStore } from '../../accounts/auth-store';
import { FloatingCard } from '../../kit/cards/floating-card';
import { formatByteSize } from '../../kit/values/format-track';
import { useText } from '../../locales/use-text';
import { useReclaimNotification } from './use-reclaim-notification';

/** Reminds a signed-in user of the space that deleted files take up. */
export function ReclaimDiskSpaceNotice({ onViewDeleted }: { onViewDeleted: () => void }) {
  const text = useText();
  const isLoggedIn = useAuthStore((state) => state.isLoggedIn);
  const { shouldShowNotification, size, dismissNotification } = useReclaimNotification();
  // The hooks above run in every render, also when nothing is drawn, because React needs them in
  // the same order each time. The size is tested as well, since the card reads its bytes and its
  // file count and neither exists before the size is loaded.
  if (!shouldShowNotification || !size || !isLoggedIn) return null;

  return (
    <Grow in appear>
      <FloatingCard sx={{ borderTop: 3, borderTopColor: 'warning.main' }}>
        <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
          <StorageRounded color="warning" fontSize="small" />
          <Typography variant="h5" component="h2" sx={{ flexGrow: 1 }}>
            {text('reclaim.title')}
          </Typography>
          <IconButton size="small" aria-label={text('close')} onClick={dismissNotification}>
            <CloseRounded fontSize="inherit" />
          </IconButton>
        </Stack>
        <Typography sx={{ marginBlock: 1.5 }}>
          <FormattedMessage
            id="reclaim.explanation"
            values={{
              size: <strong>~{formatByteSize(size.sizeBytes, text)}</strong>,
              count: size.fileCount,
            }}
          />
        </Typography>
        <Stack direction="row" spacing={1}>
          <Button
            variant="contained"
            color="warning"
            onClick={() => {
              // Going to the deleted files counts as an answer to the reminder: it is marked as
              // dismissed just as with "later", so the card does not stay over the page that
              // opens.
              onViewDeleted();
              dismissNotification();
            }}
          >
            {text('reclaim.view')}
          </Button>
          <Button color="secondary" onClick={dismissNotification}>
            {text('later')}
          </Button>
        </Stack>
      </FloatingCard>
    </Grow>
  );
}
