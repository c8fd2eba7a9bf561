/*
 * Offers the file types found in the library as a menu of checkboxes behind a toggle button. The
 * chosen types belong to the caller: a click hands back a whole new list, and the ticks follow
 * when it returns as a prop. The one thing kept here is where the menu hangs.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import AudioFileOutlined from '@mui/icons-material/AudioFileOutlined';
import Checkbox from '@mui/material/Checkbox';
import ListItemText from '@mui/material/ListItemText';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { useText } from '../../locales/use-text';
import { FilterCount, FilterToggle } from './filter-toggle';

/**
 * The menu keeps this order. Spellings are separate entries, so aif and aiff are ticked and
 * counted apart.
 */
const FILE_TYPE_OPTIONS = ['mp3', 'mp4', 'm4a', 'flac', 'wav', 'aiff', 'aif', 'wma', 'aac', 'ogg'];

interface FileTypeMenuProps {
  /**
   * Lower case, as in the options, or no row would match.
   */
  chosen: readonly string[];
  /**
   * Types without an entry are not offered, and until the counts arrive the menu has no rows.
   */
  counts?: ReadonlyMap<string, number>;
  onChoose: (fileTypes: string[]) => void;
}

export function FileTypeMenu({ chosen, counts, onChoose }: FileTypeMenuProps) {
  const text = useText();
  const { formatNumber } = useIntl();
  // Doubles as the open state: an element means open, null means closed.
  const [anchorEl, setAnchorEl] = useState<HTMLElement | null>(null);
  // With mp3 and flac chosen, toggling mp3 gives flac alone, and toggling wav gives mp3, flac,
  // wav. The menu stays open, so several can be ticked in a row.
  const toggle = (type: string) =>
    onChoose(chosen.includes(type) ? chosen.filter((other) => other !== type) : [...chosen, type]);

  return (
    <>
      <FilterToggle
        Icon={AudioFileOutlined}
        label={text('filter.file-type')}
        selected={chosen.length > 0}
        aria-haspopup="menu"
        onClick={(event) => setAnchorEl(event.currentTarget)}
      >
        {chosen.length > 0 && <FilterCount value={chosen.length} />}
        <ArrowDropDownRounded fontSize="small" />
      </FilterToggle>
      <Menu
        anchorEl={anchorEl}
        open={anchorEl !== null}
        onClose={() => setAnchorEl(null)}
        slotProps={{ list: { dense: true } }}
      >
        {FILE_TYPE_OPTIONS.filter((type) => counts?.has(type)).map((type) => (
          <MenuItem
            key={type}
            role="menuitemcheckbox"
            aria-checked={chosen.includes(type)}
            onClick={() => toggle(type)}
            sx={{ gap: 1 }}
          >
            <Checkbox checked={chosen.includes(type)} tabIndex={-1} disableRipple sx={{ padding: 0 }} />
            <ListItemText>
              {type.toUpperCase()} ({formatNumber(counts?.get(type) ?? 0)})
            </ListItemText>
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
