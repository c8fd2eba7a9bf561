/*
 * Draws one group of the sidebar in two forms that share a single header row. In the wide sidebar
 * a press flips the group's open state in the user preferences store, and the children unfold
 * below the row. In the narrow strip the children appear in a Popper, whose open state lives only
 * in this component and follows the mouse, the press, the focus and the Escape key. The children
 * are NavItem rows in both forms.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Collapse from '@mui/material/Collapse';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import Paper from '@mui/material/Paper';
import Popper from '@mui/material/Popper';
import Typography from '@mui/material/Typography';
import { type KeyboardEvent, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { useUserPreferencesStore } from '../../config/user-preferences';
import { usePageMatches } from '../../kit/page/route-handle';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { isCurrentEntry } from './current-entry';
import type { MenuCollapse } from './menu-items';
import { NavItem } from './nav-item';
import { NavRow } from './nav-row';

interface NavCollapseProps {
  menu: MenuCollapse;
  isWide: boolean;
}

/** A group of entries: in the open sidebar they stand below it, beside the strip of icons they fly out. */
export function NavCollapse({ menu, isWide }: NavCollapseProps) {
  const { id, title, icon: Icon, children } = menu;
  const text = useText();
  // A group without a stored state counts as open; a stored false stays false, since ?? replaces
  // only null and undefined.
  const isOpen = useUserPreferencesStore(({ navigation }) => navigation.groupStates[id] ?? true);
  const toggleNavigationGroup = useUserPreferencesStore((state) => state.toggleNavigationGroup);
  const [isFlyoutOpen, setIsFlyoutOpen] = useState(false);
  const row = useRef<HTMLDivElement>(null);
  const { pathname } = useLocation();
  const handles = usePageMatches().map(({ handle }) => handle);

  // Goes to aria-expanded. In the strip the stored state plays no part: a group stored as open
  // still reports false until its flyout is shown.
  const isExpanded = isWide ? isOpen : isFlyoutOpen;
  // The group is marked only while the current entry itself is hidden.
  const isActive = !(isWide && isOpen) && children.some(({ url }) => isCurrentEntry(url, { pathname, handles }));

  const press = () => {
    if (!isWide) {
      // The pointer has opened it already: a click must not take it away.
      setIsFlyoutOpen(true);
      return;
    }
    // isOpen is still the value of this render, so !isOpen is the state the press leads to:
    // closing an open group logs false.
    analytics.logNavGroupToggle(id, !isOpen);
    toggleNavigationGroup(id);
  };
  // The focus may be on a link inside the flyout, which vanishes with it; the row takes it back so
  // that keyboard users keep their place.
  const closeFlyout = () => {
    setIsFlyoutOpen(false);
    row.current?.focus();
  };
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && isFlyoutOpen) closeFlyout();
  };

  return (
    <ListItem
      disablePadding
      sx={{ display: 'flow-root' }}
      onKeyDown={closeOnEscape}
      onMouseEnter={() => setIsFlyoutOpen(!isWide)}
      onMouseLeave={() => setIsFlyoutOpen(false)}
      onBlur={({ currentTarget, relatedTarget }) => {
        // Focus moving between the row and the flyout's links stays inside, because disablePortal
        // keeps the Popper within this ListItem in the DOM. When the focus goes to nothing,
        // relatedTarget is null, contains(null) is false and the flyout closes.
        if (!currentTarget.contains(relatedTarget)) setIsFlyoutOpen(false);
      }}
    >
      <NavRow
        ref={row}
        isWide={isWide}
        level={1}
        isActive={isActive}
        aria-expanded={isExpanded}
        aria-label={isWide ? undefined : text(title)}
        onClick={press}
      >
        <Icon />
        {isWide && (
          <>
            <Typography variant="body1" noWrap sx={{ flexGrow: 1 }}>
              {text(title)}
            </Typography>
            <ChevronRightRounded sx={{ transition: 'transform 0.2s', ...(isOpen && { rotate: '90deg' }) }} />
          </>
        )}
      </NavRow>
      {isWide ? (
        <Collapse in={isOpen} unmountOnExit>
          <List disablePadding>
            {children.map((item) => (
              <NavItem key={item.id} item={item} level={2} isWide />
            ))}
          </List>
        </Collapse>
      ) : (
        <Popper
          open={isFlyoutOpen}
          anchorEl={() => row.current as HTMLElement}
          placement="right-start"
          disablePortal
          popperOptions={{ strategy: 'fixed' }}
        >
          <Paper variant="outlined" sx={{ marginLeft: 1.5, minWidth: 200, boxShadow: 8 }}>
            <List
              sx={{ maxHeight: '50vh', overflowY: 'auto' }}
              subheader={<FlyoutTitle>{text(title)}</FlyoutTitle>}
              onClick={({ target }) => (target as Element).closest('a') && closeFlyout()}
            >
              {children.map((item) => (
                <NavItem key={item.id} item={item} level={1} isWide />
              ))}
            </List>
          </Paper>
        </Popper>
      )}
    </ListItem>
  );
}

function FlyoutTitle({ children }: { children: string }) {
  return (
    <Typography component="li" variant="subtitle2" sx={{ padding: '8px 20px 6px', color: 'text.secondary' }}>
      {children}
    </Typography>
  );
}
