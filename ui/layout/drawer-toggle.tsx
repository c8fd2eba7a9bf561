/*
 * Opens or closes the sidebar through the shared side-nav store. The label names what a click will
 * do, while the icon and aria-expanded show the present state.
 */
import MenuOpenRounded from '@mui/icons-material/MenuOpenRounded';
import MenuRounded from '@mui/icons-material/MenuRounded';
import IconButton from '@mui/material/IconButton';
import { useText } from '../locales/use-text';
import { useSideNav } from './side-nav';

export function DrawerToggle() {
  const text = useText();
  // toggle takes an optional target state, so the click event must not be passed on to it.
  const { isOpen, toggle } = useSideNav();

  return (
    <IconButton
      aria-label={text(isOpen ? 'close-sidebar' : 'open-sidebar')}
      aria-expanded={isOpen}
      onClick={() => toggle()}
    >
      {isOpen ? <MenuOpenRounded /> : <MenuRounded />}
    </IconButton>
  );
}
