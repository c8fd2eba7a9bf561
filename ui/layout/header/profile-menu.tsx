/*
 * The user's picture as a button, with a popover that holds the name, a sign-out button and the
 * list made from ENTRIES. The user comes from useAuth, and without one nothing is drawn. Picking
 * an entry logs its item, closes the popover and then goes to the entry's path, or starts the
 * update check if it has none. The trigger and the popover share the open state and the ref that
 * anchors one to the other.
 */
import CableRounded from '@mui/icons-material/CableRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import LogoutRounded from '@mui/icons-material/LogoutRounded';
import SystemUpdateAltRounded from '@mui/icons-material/SystemUpdateAltRounded';
import TuneRounded from '@mui/icons-material/TuneRounded';
import IconButton from '@mui/material/IconButton';
import Link from '@mui/material/Link';
import ListItemIcon from '@mui/material/ListItemIcon';
import MenuItem from '@mui/material/MenuItem';
import MenuList from '@mui/material/MenuList';
import Popover from '@mui/material/Popover';
import Stack from '@mui/material/Stack';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ComponentType, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { pageAddress } from '../../../bridge/page-address';
import { useAuth } from '../../accounts/use-auth';
import type { UserProfile } from '../../accounts/user-profile';
import { MainCard } from '../../kit/cards/main-card';
import { DEFAULT_AVATAR_IMAGE, ThemedAvatar } from '../../kit/icons/themed-avatar';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { checkForUpdates } from '../../startup/update-card';

interface MenuEntry {
  label: MessageKey;
  icon: ComponentType<SvgIconProps>;
  /** The entry's name in the usage event. */
  item: string;
  /**
   * An entry without a path starts the update check in choose, so an entry with some other action
   * needs a branch of its own there.
   */
  path?: string;
  /**
   * Decides by the user's profile whether the entry is listed. Without this test the entry is
   * shown.
   */
  isShown?: (user: UserProfile) => boolean;
}

/**
 * Listed in the order of the menu. Each item must be unique, because it is also the React key of
 * its row.
 */
const ENTRIES: MenuEntry[] = [
  { label: 'edit-profile', icon: EditOutlined, item: 'edit_profile', path: '/settings/profile' },
  { label: 'preferences', icon: TuneRounded, item: 'preferences', path: '/preferences' },
  { label: 'dj-pools', icon: CableRounded, item: 'dj_pools', path: '/dj-pools' },
  {
    label: 'change-password',
    icon: LockOutlined,
    item: 'change_password',
    path: '/settings/password',
    // Someone whose providers do not include 'password' does not get this entry.
    isShown: ({ providers }) => providers.includes('password'),
  },
  { label: 'check-for-updates', icon: SystemUpdateAltRounded, item: 'check_updates' },
];

function UserPicture({ avatar }: { avatar: string | undefined }) {
  // An undefined or empty avatar gives the default picture; any other goes through pageAddress
  // before it is used as the image's source.
  const picture = avatar ? pageAddress(avatar) : DEFAULT_AVATAR_IMAGE;
  // The default picture has light strokes, so its background is dark in either scheme.
  return <ThemedAvatar size="sm" src={picture} alt="profile user" sx={{ backgroundColor: 'grey.A400' }} />;
}

export function ProfileMenu() {
  const text = useText();
  const navigate = useNavigate();
  const { user } = useAuth();
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Must stand after the hooks: React needs the same hooks in the same order on each render,
  // whether there is a user or not. The functions below can rely on a user.
  if (!user) return null;

  const open = () => {
    analytics.logProfileMenuOpen();
    setIsOpen(true);
  };
  const choose = ({ item, path }: MenuEntry) => {
    analytics.logProfileMenuItemClick(item);
    // The header can outlive a change of page, and the popover would then stay open over the new
    // one.
    setIsOpen(false);
    // Nothing here waits for either call, and void marks that as intended. The update check is
    // handed the text function, since it is no component and cannot call the hook itself.
    if (path) void navigate(path);
    else void checkForUpdates(text);
  };
  const signOut = () => {
    analytics.logProfileLogoutClick();
    setIsOpen(false);
    // The work of signing out is left to this route; the menu does not touch the account state.
    void navigate('/sign-out');
  };
  // Needs both parts: a first name alone gives a falsy value. The popover shows displayName first,
  // then this name, and if both are missing a link to the profile page, where the user can fill
  // them in.
  const fullName = user.firstName && user.lastName && `${user.firstName} ${user.lastName}`;

  return (
    <>
      <IconButton
        ref={trigger}
        aria-label={text('open-profile')}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={open}
        sx={{ padding: 0, borderRadius: '50%', '&:hover': { outline: '1px solid', outlineColor: 'primary.main' } }}
      >
        <UserPicture avatar={user.avatar} />
      </IconButton>
      <Popover
        open={isOpen}
        anchorEl={trigger.current}
        onClose={() => setIsOpen(false)}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: -9, horizontal: 'right' }}
        slotProps={{ paper: { sx: { width: 290, minWidth: 240, maxWidth: { xs: 250, md: 290 } } } }}
      >
        <MainCard border={false} content={false}>
          <Stack direction="row" spacing={1.5} sx={{ alignItems: 'center', padding: 2, paddingBottom: 1 }}>
            <UserPicture avatar={user.avatar} />
            <Typography variant="subtitle1" noWrap sx={{ flexGrow: 1 }}>
              {user.displayName || fullName || (
                <Link
                  component="button"
                  onClick={() => {
                    setIsOpen(false);
                    void navigate('/settings/profile');
                  }}
                >
                  {text('update-profile')}
                </Link>
              )}
            </Typography>
            <Tooltip title={text('logout')}>
              <IconButton aria-label={text('logout')} onClick={signOut}>
                <LogoutRounded fontSize="small" />
              </IconButton>
            </Tooltip>
          </Stack>
          <MenuList autoFocusItem>
            {ENTRIES.filter(({ isShown }) => isShown?.(user) ?? true).map((entry) => (
              <MenuItem key={entry.item} onClick={() => choose(entry)}>
                <ListItemIcon>
                  <entry.icon fontSize="small" />
                </ListItemIcon>
                {text(entry.label)}
              </MenuItem>
            ))}
          </MenuList>
        </MainCard>
      </Popover>
    </>
  );
}
