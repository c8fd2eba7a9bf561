/*
 * Offers the options of the find and replace tool inside the shared text tool layout. The text
 * boxes and switches hold no state of their own: they read findReplaceConfig from the store and
 * write a single key of it back. Such a write also marks the preview as stale, and the layout acts
 * on that.
 */
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import { useText } from '../locales/use-text';
import { TextToolLayout } from './text-tool-layout';
import { useTextToolsStore } from './text-tools-store';

export default function FindReplacePage() {
  // The selector yields a boolean, so typing renders the page again only when the search text
  // becomes empty or stops being so. Spaces alone count as something to find.
  const canPreview = useTextToolsStore(({ findReplaceConfig }) => findReplaceConfig.find !== '');
  return (
    <TextToolLayout
      operation="find-replace"
      description="find-replace.description"
      fieldDescription="find-replace.fields"
      canPreview={canPreview}
    >
      <FindReplaceOptions />
    </TextToolLayout>
  );
}

function FindReplaceOptions() {
  const text = useText();
  const config = useTextToolsStore(({ findReplaceConfig }) => findReplaceConfig);
  const { setFindReplaceConfig } = useTextToolsStore.getState();

  // A plain function that returns elements, not a component: a component defined in here would be
  // a new type on each render, and the input would lose its focus at every keystroke. The name is
  // both the key in the config and the end of the message key.
  const textBox = (name: 'find' | 'replace') => (
    <TextField
      placeholder={text(`find-replace.${name}`)}
      value={config[name]}
      onChange={(event) => setFindReplaceConfig({ [name]: event.target.value })}
      slotProps={{ htmlInput: { 'aria-label': text(`find-replace.${name}`) } }}
      sx={{ flex: '1 1 240px' }}
    />
  );
  const toggle = (name: 'caseSensitive' | 'wholeWord' | 'removeEmptyBrackets') => (
    <FormControlLabel
      label={text(`find-replace.${name}`)}
      control={
        <Switch
          size="small"
          checked={config[name]}
          onChange={(_event, isOn) => setFindReplaceConfig({ [name]: isOn })}
          sx={{ marginInline: 1.5 }}
        />
      }
    />
  );
  return (
    <>
      <Stack direction="row" sx={{ gap: 1.5, flexWrap: 'wrap' }}>
        {textBox('find')}
        {textBox('replace')}
      </Stack>
      <Stack direction="row" sx={{ marginTop: 1.5, rowGap: 1, flexWrap: 'wrap' }}>
        {toggle('caseSensitive')}
        {toggle('wholeWord')}
        {toggle('removeEmptyBrackets')}
      </Stack>
    </>
  );
}
