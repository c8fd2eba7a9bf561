/*
 * Lists the values known for one row of the bulk review and hands the picked one to onChoose. The
 * menu is open exactly while the open prop is given, which carries both the row and the element to
 * anchor to. The row's current value stays in the list, selected but disabled, so that its source
 * can be read as well.
 */
import ListItemText from '@mui/material/ListItemText';
import ListSubheader from '@mui/material/ListSubheader';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useText } from '../../locales/use-text';
import { type Alternative, valueKey } from '../review/alternatives';
import { shownValue } from '../review/shown-value';
import type { SuggestedField, SuggestedValue } from '../suggested-field';
import { type BulkRow, knownValues } from './bulk-review';

export interface OpenAlternatives {
  row: BulkRow;
  anchorEl: HTMLElement;
}

interface AlternativesMenuProps {
  field: SuggestedField;
  open: OpenAlternatives | undefined;
  onClose: () => void;
  onChoose: (row: BulkRow, value: SuggestedValue) => void;
}

/** What else the services know for the track of a row. */
export function AlternativesMenu({ field, open, onClose, onChoose }: AlternativesMenuProps) {
  const text = useText();
  const alternatives = open ? knownValues(open.row, field) : [];
  // Values are compared by their keys, the same test by which the table counts a row's other
  // values.
  const isCurrent = ({ value }: Alternative) => open !== undefined && valueKey(value) === valueKey(open.row.value);
  // The current year ranks as 0 and so comes first, with the rest ascending: if 1999 is current,
  // then 2004, 1999 and 1987 become 1999, 1987 and 2004.
  const rank = (year: Alternative) => (isCurrent(year) ? 0 : Number(year.value));
  // Other fields keep the order in which knownValues gives them.
  if (field === 'year') alternatives.sort((one, other) => rank(one) - rank(other));
  return (
    <Menu
      anchorEl={open?.anchorEl}
      open={open !== undefined}
      onClose={onClose}
      slotProps={{ list: { dense: true }, paper: { sx: { maxWidth: 420, maxHeight: 360 } } }}
    >
      <ListSubheader role="presentation" sx={{ lineHeight: '32px', backgroundColor: 'inherit' }}>
        {text('bulk-apply.alternatives')}
      </ListSubheader>
      {alternatives.map((alternative) => {
        const { value, source, artistTitle, albumLabel } = alternative;
        // Either part may be missing, and then the dot goes too. With neither, the text is empty
        // and the source stands alone.
        const record = [artistTitle, albumLabel].filter(Boolean).join(' · ');
        return (
          <MenuItem
            key={valueKey(value)}
            selected={isCurrent(alternative)}
            disabled={isCurrent(alternative)}
            // Where the value comes from is there to be read.
            sx={{ '&.Mui-disabled': { opacity: 0.8 } }}
            onClick={() => {
              // There are items only while open is given, so this check mainly narrows the type.
              if (open) onChoose(open.row, value);
              onClose();
            }}
          >
            <ListItemText
              primary={shownValue(text, field, value)}
              secondary={record ? text('bulk-apply.alternatives.source', { record, source }) : source}
              slotProps={{ primary: { noWrap: true }, secondary: { noWrap: true } }}
            />
          </MenuItem>
        );
      })}
    </Menu>
  );
}
