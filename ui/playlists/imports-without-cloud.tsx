import Button from '@mui/material/Button';
import MuiLink from '@mui/material/Link';
import Typography from '@mui/material/Typography';
import { Link } from 'react-router';
import { NeedsCloud } from '../kit/answers/needs-cloud';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';

interface ImportsWithoutCloudProps {
  needs: MessageKey;
  /** Its playlists can still be copied by hand. */
  service?: string;
}

/** Stands in place of playlists that only a cloud can bring, and leads to those that need none. */
export function ImportsWithoutCloud({ needs, service = '' }: ImportsWithoutCloudProps) {
  const text = useText();
  return (
    <NeedsCloud needs={text(needs, { service })}>
      {service && (
        <Typography sx={{ width: '100%', marginBottom: 1, color: 'text.secondary' }}>
          {text('import-instead.by-hand', { service })}{' '}
          <MuiLink component={Link} to="/playlists/import-text" underline="always">
            {text('import-instead.paste')}
          </MuiLink>
        </Typography>
      )}
      <Button component={Link} to="/playlists/import-file" variant="contained">
        {text('import-instead.file')}
      </Button>
      <Button component={Link} to="/playlists/import-text" variant="outlined">
        {text('import-instead.text')}
      </Button>
    </NeedsCloud>
  );
}
