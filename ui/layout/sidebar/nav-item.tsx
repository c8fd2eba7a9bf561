/*
 * Draws one link of the sidebar, either with its label and badge or, in the strip, as an icon
 * whose title moves into a tooltip and an aria-label. The current address and the page matches
 * decide whether it is marked, and a click is reported to analytics while the router's Link does
 * the navigation.
 */
import Chip from '@mui/material/Chip';
import ListItem from '@mui/material/ListItem';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { FormattedNumber } from 'react-intl';
import { Link, useLocation } from 'react-router';
import { useMenuBadges } from '../../kit/page/menu-badges';
import { usePageMatches } from '../../kit/page/route-handle';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useSideNav } from '../side-nav';
import { useIsLargeWindow } from '../use-is-large-window';
import { isCurrentEntry } from './current-entry';
import type { MenuLink } from './menu-items';
import { NavRow } from './nav-row';

interface NavItemProps {
  item: MenuLink;
  level: number;
  isWide: boolean;
}

export function NavItem({ item: { id, title, url, icon: Icon }, level, isWide }: NavItemProps) {
  const text = useText();
  const isLargeWindow = useIsLargeWindow();
  const toggle = useSideNav((state) => state.toggle);
  // Looked up by the entry's id; without one no chip is drawn. A numeric label replaces the one
  // spread from the badge, formatted for the locale: 1200 becomes 1,200 in English.
  const badge = useMenuBadges((badges) => badges[id]);
  const { pathname } = useLocation();
  const isActive = isCurrentEntry(url, { pathname, handles: usePageMatches().map(({ handle }) => handle) });

  const follow = () => {
    // In a small window the drawer lies over the page and would hide the one just opened; beside
    // the page it stays as it is.
    if (!isLargeWindow) toggle({ isOpen: false });
    analytics.logNavItemClick(id, url);
  };

  return (
    <ListItem disablePadding>
      <Tooltip title={isWide ? '' : text(title)} placement="right">
        <NavRow
          component={Link}
          to={url}
          isWide={isWide}
          level={level}
          isActive={isActive}
          aria-current={isActive ? 'page' : undefined}
          aria-label={isWide ? undefined : text(title)}
          onClick={follow}
        >
          <Icon />
          {isWide && (
            <Typography variant="body1" noWrap sx={{ flexGrow: 1 }}>
              {text(title)}
            </Typography>
          )}
          {isWide && badge && (
            <Chip
              size="small"
              {...badge}
              label={typeof badge.label === 'number' ? <FormattedNumber value={badge.label} /> : badge.label}
            />
          )}
        </NavRow>
      </Tooltip>
    </ListItem>
  );
}
