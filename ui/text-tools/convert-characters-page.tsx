/*
 * Lets the user choose which groups of special characters the conversion to plain ones handles.
 * The selection is kept in the text tools store, where the chips and the two check-all buttons
 * replace it as a whole; only whether the list is unfolded belongs to the component.
 */
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Collapse from '@mui/material/Collapse';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { ExpandIcon } from '../kit/icons/expand-icon';
import { useText } from '../locales/use-text';
import { ASCII_CHARACTER_GROUPS } from './ascii-character-groups';
import { CheckAllButtons } from './check-all-buttons';
import { TextToolLayout } from './text-tool-layout';
import { useTextToolsStore } from './text-tools-store';

export default function ConvertCharactersPage() {
  return (
    <TextToolLayout
      operation="convert-ascii"
      description="convert-characters.description"
      fieldDescription="convert-characters.fields"
    >
      <CharacterGroupSelector />
    </TextToolLayout>
  );
}

function CharacterGroupSelector() {
  const text = useText();
  const [isOpen, setOpen] = useState(false);
  const selected = useTextToolsStore(({ convertAsciiSelectedGroups }) => convertAsciiSelectedGroups);
  // Taken without subscribing, as the action is only called; the selector above renders the
  // component again when the selection changes.
  const { setOption } = useTextToolsStore.getState();
  const select = (groups: typeof selected) => setOption('convertAsciiSelectedGroups', groups);
  const total = ASCII_CHARACTER_GROUPS.length;

  // The number of enabled groups stays in view while the list is folded: with 21 groups and one
  // switched off it is 20 of 21, and both check-all buttons can be used.
  return (
    <>
      <Typography>{text('convert-characters.explanation')}</Typography>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 1, marginTop: 1 }}>
        <Button
          aria-expanded={isOpen}
          endIcon={<ExpandIcon isOpen={isOpen} />}
          onClick={() => setOpen(!isOpen)}
          sx={{ marginInlineEnd: 'auto', textTransform: 'none' }}
        >
          {text('convert-characters.enabled', { count: selected.length, total })}
        </Button>
        <CheckAllButtons
          checked={selected.length}
          total={total}
          onCheckAll={() => select(ASCII_CHARACTER_GROUPS)}
          onUncheckAll={() => select([])}
        />
      </Stack>
      <Collapse in={isOpen}>
        <Stack direction="row" sx={{ gap: 1, flexWrap: 'wrap', paddingTop: 1 }}>
          {ASCII_CHARACTER_GROUPS.map((group) => {
            // A group is its own label, key and stored value, so changing its text in the list
            // also changes what a selection is compared with.
            const isSelected = selected.includes(group);
            // A click builds a new array instead of changing the stored one. A group is added only
            // when it is not selected yet, which keeps duplicates out and the count comparable
            // with the total. Groups switched on again go to the end, but the chips keep the order
            // of the full list.
            return (
              <Chip
                key={group}
                label={group}
                aria-pressed={isSelected}
                variant={isSelected ? 'combined' : 'outlined'}
                color={isSelected ? 'primary' : 'default'}
                onClick={() => select(isSelected ? selected.filter((other) => other !== group) : [...selected, group])}
              />
            );
          })}
        </Stack>
      </Collapse>
    </>
  );
}
