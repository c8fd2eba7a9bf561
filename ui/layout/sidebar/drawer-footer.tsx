/*
 * Two rows for the foot of the sidebar: one with links to the product's pages on the web, one with
 * the sidebar toggle and the version. Both are built on FooterRow, which disappears below the 'lg'
 * breakpoint. The links are settled once, when the module loads, from the addresses in the build
 * settings. The version button opens the changelog inside the app, while the links go through
 * openExternalUrl.
 */
import FacebookRounded from '@mui/icons-material/FacebookRounded';
import ForumOutlined from '@mui/icons-material/ForumOutlined';
import Instagram from '@mui/icons-material/Instagram';
import LanguageRounded from '@mui/icons-material/LanguageRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import { styled } from '@mui/material/styles';
import Tooltip from '@mui/material/Tooltip';
import { useNavigate } from 'react-router';
import { APP_VERSION, WEB_PRESENCE } from '../../config/build-settings';
import { ThemedIconButton } from '../../kit/icons/themed-icon-button';
import { openExternalUrl } from '../../kit/open-external-url';
import { useText } from '../../locales/use-text';
import { DrawerToggle } from '../drawer-toggle';

const FooterRow = styled(Box)(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  flexShrink: 0,
  padding: 8,
  borderTop: `1px solid ${theme.palette.divider}`,
  [theme.breakpoints.down('lg')]: { display: 'none' },
}));

/**
 * An entry with an undefined or empty address yields an empty list, which flatMap drops; the
 * others yield themselves. Putting the tested address back into the object lets TypeScript know
 * that it is set. Labels must differ, because they serve as React keys.
 */
const SIDEBAR_FOOTER_LINKS = [
  { label: 'Website', address: WEB_PRESENCE.website, icon: LanguageRounded },
  { label: 'Discord', address: WEB_PRESENCE.discord, icon: ForumOutlined },
  { label: 'Instagram', address: WEB_PRESENCE.instagram, icon: Instagram },
  { label: 'Facebook Page', address: WEB_PRESENCE.facebookPage, icon: FacebookRounded },
  { label: 'Facebook Group', address: WEB_PRESENCE.facebookGroup, icon: FacebookRounded },
].flatMap(({ address, ...link }) => (address ? [{ ...link, address }] : []));

export function SidebarFooterLinks() {
  // An empty row would still draw its border and padding.
  if (SIDEBAR_FOOTER_LINKS.length === 0) return null;
  return (
    <FooterRow sx={{ justifyContent: 'center', gap: 1 }}>
      {SIDEBAR_FOOTER_LINKS.map(({ label, address, icon: Icon }) => (
        <Tooltip key={label} title={label}>
          <ThemedIconButton
            variant="light"
            color="secondary"
            size="small"
            aria-label={label}
            onClick={() => openExternalUrl(address)}
          >
            <Icon fontSize="inherit" />
          </ThemedIconButton>
        </Tooltip>
      ))}
    </FooterRow>
  );
}

/**
 * When isWide is false, the toggle stands alone in the centre; otherwise it sits at one end and
 * the version at the other.
 */
export function DrawerFooter({ isWide }: { isWide: boolean }) {
  const text = useText();
  const navigate = useNavigate();

  return (
    <FooterRow sx={{ justifyContent: isWide ? 'space-between' : 'center' }}>
      <DrawerToggle />
      {isWide && (
        <Button
          size="small"
          color="secondary"
          aria-label={`${text('view-changelog')}, v${APP_VERSION}`}
          onClick={() => navigate('/changelog')}
          sx={{ textTransform: 'none', color: 'text.secondary' }}
        >
          v{APP_VERSION}
        </Button>
      )}
    </FooterRow>
  );
}
