/*
 * Tells the user that a page is closed to them and names the roles and permissions that it was
 * given. It checks nothing itself: whoever renders it has already decided that access is denied.
 * Two buttons lead away, one a step back in the history, the other to the root route.
 */
import LockOutlined from '@mui/icons-material/LockOutlined';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useNavigate } from 'react-router';
import { useText } from '../locales/use-text';

interface Props {
  requiredRoles?: string[];
  requiredPermissions?: string[];
}

/**
 * A list that is left out counts as empty. An empty list puts `false` among the lines of the
 * message, and the filter drops it before the join, so neither a bare label nor a blank line
 * shows.
 */
export function AccessDeniedPage({ requiredRoles = [], requiredPermissions = [] }: Props) {
  const navigate = useNavigate();
  const text = useText();
  return (
    <Stack sx={{ minHeight: '60vh', alignItems: 'center', justifyContent: 'center', gap: 2, textAlign: 'center' }}>
      <LockOutlined color="warning" sx={{ fontSize: 80 }} />
      <Typography variant="h4" component="h1">
        {text('Access Denied')}
      </Typography>
      <Typography color="textSecondary" sx={{ whiteSpace: 'pre-line' }}>
        {[
          text("You don't have the required permissions to access this page."),
          requiredRoles.length > 0 && text('Required roles: {list}', { list: requiredRoles.join(', ') }),
          requiredPermissions.length > 0 &&
            text('Required permissions: {list}', { list: requiredPermissions.join(', ') }),
        ]
          .filter(Boolean)
          .join('\n')}
      </Typography>
      <Stack direction="row" spacing={2}>
        <Button variant="outlined" onClick={() => navigate(-1)}>
          {text('Go Back')}
        </Button>
        <Button variant="contained" onClick={() => navigate('/')}>
          {text('Go to Dashboard')}
        </Button>
      </Stack>
    </Stack>
  );
}
