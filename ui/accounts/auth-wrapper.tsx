/*
 * Sets the sign-in pages in a common frame: logo and name on top, the page's form in a card that
 * slides in from below, and web links at the bottom. The form comes in as `children`, and the
 * frame knows nothing of it. `WebLink` serves the footer and is exported for use elsewhere.
 */
import Card from '@mui/material/Card';
import Container from '@mui/material/Container';
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { motion } from 'motion/react';
import type { ReactNode } from 'react';
import logo from '../../assets/icons/harbenlow.svg';
import { WEB_PRESENCE } from '../config/build-settings';
import { useText } from '../locales/use-text';

/** Leaves the room to the form, whose button stands at its end. */
const LOW_WINDOW = '@media (max-height: 900px)';
/**
 * Shrinks the image from 120 to 48 pixels and puts the name beside it. It has to come after the
 * general `& img` rule where it is used: both weigh the same, so the later one wins.
 */
const LOGO_IN_ONE_LINE = { flexDirection: 'row', '& img': { width: 48 } };

/** The frame of every sign-in page. */
export function AuthWrapper({ children }: { children: ReactNode }) {
  const text = useText();
  return (
    <Stack sx={{ minHeight: '100vh', bgcolor: 'background.default' }}>
      <Stack component="main" sx={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 3, p: 3 }}>
        <Stack sx={{ alignItems: 'center', gap: 1, '& img': { width: 120 }, [LOW_WINDOW]: LOGO_IN_ONE_LINE }}>
          <img src={logo} alt="Harbenlow" />
          <Typography component="span" sx={{ fontSize: '1.5rem', letterSpacing: 2, textTransform: 'uppercase' }}>
            Harbenlow
          </Typography>
        </Stack>
        <motion.div
          initial={{ opacity: 0, y: 100 }}
          animate={{ opacity: 1, y: 0 }}
          transition={{ duration: 0.3 }}
          style={{ width: '100%', display: 'flex', justifyContent: 'center' }}
        >
          <Card elevation={4} sx={{ width: '100%', maxWidth: { xs: 400, md: 475 }, p: { xs: 2, sm: 3, xl: 5 } }}>
            {children}
          </Card>
        </motion.div>
      </Stack>
      <Container maxWidth="xl" component="footer">
        <Stack direction="row" sx={{ py: 2, justifyContent: 'space-between', flexWrap: 'wrap', gap: 2 }}>
          <WebLink href={WEB_PRESENCE.website}>© Harbenlow</WebLink>
          <Stack direction="row" spacing={3}>
            {WEB_PRESENCE.terms && <WebLink href={WEB_PRESENCE.terms}>{text('Terms and Conditions')}</WebLink>}
            {WEB_PRESENCE.privacy && <WebLink href={WEB_PRESENCE.privacy}>{text('Privacy Policy')}</WebLink>}
          </Stack>
        </Stack>
      </Container>
    </Stack>
  );
}

/** Opens in the user's own browser. Without an address it is plain text. */
export function WebLink({ href, children }: { href: string | undefined; children: ReactNode }) {
  // Catches an empty address as well as a missing one.
  if (!href)
    return (
      <Typography variant="subtitle2" component="span">
        {children}
      </Typography>
    );
  // `noopener` and `noreferrer` keep the opened page from reaching this window and from learning
  // where the user came from.
  return (
    <Link href={href} target="_blank" rel="noopener noreferrer" variant="subtitle2" underline="hover">
      {children}
    </Link>
  );
}
