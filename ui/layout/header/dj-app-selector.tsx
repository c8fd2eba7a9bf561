/*
 * A button with a menu that reads and writes the chosen DJ program in the preferences store. The
 * choice and the set of programs being scanned come from that store; only the menu's open state
 * and the way it was opened are kept here. Picking an entry goes through choose, which logs the
 * pick, stores it and closes the menu. The button's text and icon and the check marks are all
 * drawn from the store's values. A choice of null means no program and has an entry of its own at
 * the end.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import CircularProgress from '@mui/material/CircularProgress';
import Divider from '@mui/material/Divider';
import ListItemIcon from '@mui/material/ListItemIcon';
import ListItemText from '@mui/material/ListItemText';
import ListSubheader from '@mui/material/ListSubheader';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import Typography from '@mui/material/Typography';
import { useRef, useState } from 'react';
import type { DjProgramSlug } from '../../../common/dj';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { DjAppIcon } from '../../kit/values/dj-app-icon';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';

/**
 * The order here is the order in the menu. A stored slug that is not listed would make the button
 * fall back to its 'dj-app.select' text.
 */
const PROGRAMS: { slug: DjProgramSlug; label: string }[] = [
  { slug: 'serato', label: 'Serato' },
  { slug: 'virtualdj', label: 'Virtual DJ' },
  { slug: 'djay', label: 'djay Pro' },
];

/**
 * Links the button to its menu for screen readers. The button refers to it only while the menu is
 * open, because a closed Menu has no element in the page.
 */
const MENU_ID = 'dj-app-selector-menu';

/** Chooses the DJ program whose cue points and loops the window shows. */
export function DjAppSelector() {
  const text = useText();
  const { selectedDjApp, scanningApps, setSelectedDjApp } = useDjPreferencesStore();
  // Also the menu's anchor. It is null during the first render, which does no harm: the menu opens
  // only after a click on the mounted button.
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [isByPointer, setIsByPointer] = useState(false);

  const choose = (slug: DjProgramSlug | null) => {
    analytics.logDjAppSelectorChange(slug);
    setSelectedDjApp(slug);
    setIsOpen(false);
  };

  // A scan of the chosen program comes before a scan of others, and both come before the name.
  // With 'serato' chosen and only 'djay' in the set, the text is 'dj-app.scanning-others'; once
  // the set is empty, it is 'Serato'. With null chosen, find matches nothing and the prompt to
  // select is shown.
  const label = () => {
    if (selectedDjApp && scanningApps.has(selectedDjApp)) return text('dj-app.scanning');
    if (scanningApps.size > 0) return text('dj-app.scanning-others');
    return PROGRAMS.find(({ slug }) => slug === selectedDjApp)?.label ?? text('dj-app.select');
  };

  return (
    <>
      <ButtonBase
        ref={trigger}
        aria-label={`${text('dj-app.label')}: ${label()}`}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-controls={isOpen ? MENU_ID : undefined}
        onClick={({ detail }) => {
          // A click's detail is 0 when the keyboard sets it off and at least 1 for a pointer. So
          // after Enter the focus returns to this button when the menu closes, and after a mouse
          // click it does not.
          setIsByPointer(detail > 0);
          setIsOpen(!isOpen);
        }}
        sx={{
          gap: 1,
          height: 36,
          paddingInline: 1.5,
          border: 1,
          borderColor: ({ palette }) => (palette.mode === 'dark' ? palette.divider : palette.grey[300]),
          borderRadius: 0.5,
          backgroundColor: 'background.paper',
          color: selectedDjApp ? 'text.primary' : 'text.secondary',
          '&:hover': { borderColor: 'primary.main' },
        }}
      >
        {scanningApps.size > 0 ? <CircularProgress size={20} /> : <DjAppIcon slug={selectedDjApp} size={20} />}
        <Typography noWrap>{label()}</Typography>
      </ButtonBase>
      <Menu
        id={MENU_ID}
        open={isOpen}
        anchorEl={trigger.current}
        onClose={() => setIsOpen(false)}
        // Who then presses Space wants to hear the music, not to open the menu again.
        disableRestoreFocus={isByPointer}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
        transformOrigin={{ vertical: -9, horizontal: 'center' }}
        slotProps={{ paper: { sx: { minWidth: 220, maxWidth: { xs: 280, md: 320 } } } }}
      >
        <ListSubheader role="presentation" sx={{ lineHeight: 2.5, backgroundColor: 'transparent' }}>
          {text('dj-app.heading')}
        </ListSubheader>
        <Divider />
        {PROGRAMS.map(({ slug, label: program }) => {
          // The spinner takes the place of the program's icon, and the check mark stays hidden
          // until the scan ends, even for the chosen program.
          const isScanning = scanningApps.has(slug);
          return (
            <MenuItem key={slug} selected={slug === selectedDjApp} onClick={() => choose(slug)}>
              <ListItemIcon>
                {isScanning ? <CircularProgress size={24} /> : <DjAppIcon slug={slug} size={24} />}
              </ListItemIcon>
              <ListItemText>{program}</ListItemText>
              <ChosenMark isShown={slug === selectedDjApp && !isScanning} />
            </MenuItem>
          );
        })}
        <Divider />
        <MenuItem selected={selectedDjApp === null} onClick={() => choose(null)}>
          <ListItemIcon>
            <DjAppIcon slug={null} size={24} />
          </ListItemIcon>
          <ListItemText secondary={text('dj-app.none-hint')} sx={{ whiteSpace: 'normal' }}>
            {text('dj-app.none')}
          </ListItemText>
          <ChosenMark isShown={selectedDjApp === null} />
        </MenuItem>
      </Menu>
    </>
  );
}

/** Keeps its place when it is not shown, so that no label moves. */
function ChosenMark({ isShown }: { isShown: boolean }) {
  return (
    <Box component="span" sx={{ display: 'flex', marginLeft: 2, visibility: isShown ? 'visible' : 'hidden' }}>
      <CheckRounded color="primary" fontSize="small" />
    </Box>
  );
}
