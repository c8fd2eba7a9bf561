import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useText } from '../../locales/use-text';

interface AIEmptySetViewProps {
  message?: string;
  /** Further ways on. */
  children?: ReactNode;
}

export function AIEmptySetView({ message, children }: AIEmptySetViewProps) {
  const text = useText();
  return (
    <Stack sx={{ alignItems: 'center', gap: 1, margin: 'auto', padding: 3, maxWidth: 560, textAlign: 'center' }}>
      <QueueMusicRounded sx={{ fontSize: 48, color: 'text.secondary' }} />
      <Typography variant="h4" component="h1">
        {text('ai.empty')}
      </Typography>
      <Typography sx={{ color: 'text.secondary' }}>{message ?? text('ai.empty.hint')}</Typography>
      <Stack direction="row" sx={{ flexWrap: 'wrap', justifyContent: 'center', gap: 1, marginTop: 1 }}>
        {children}
        <Button component={Link} to="/ai-agents" variant="contained">
          {text('ai.back')}
        </Button>
      </Stack>
    </Stack>
  );
}
