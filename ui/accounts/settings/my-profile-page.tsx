/*
 * Lays out the profile page as a line of introduction above ProfileCard, with both inside
 * ProtectedRoute so that the guard decides whether they appear. The left margin of zero keeps the
 * container from being centred.
 */
import Container from '@mui/material/Container';
import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import { ProtectedRoute } from '../route-guards';
import { ProfileCard } from './profile-card';

export default function MyProfilePage() {
  const text = useText();
  return (
    <ProtectedRoute>
      <Container maxWidth="md" disableGutters sx={{ marginLeft: 0 }}>
        <Typography color="textSecondary" sx={{ mb: 3 }}>
          {text('Manage your account information and connected services')}
        </Typography>
        <ProfileCard />
      </Container>
    </ProtectedRoute>
  );
}
