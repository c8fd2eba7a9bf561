/*
 * Shows a checkbox for each tag that text tools can handle, and buttons to check all of them or
 * none. The choice lives in the store, where setFields also files it under the selected tool and
 * marks the preview as stale. With nothing checked, the layout keeps its preview button disabled.
 */
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { TEXT_TOOL_FIELDS } from '../../common/tags';
import { useText } from '../locales/use-text';
import { CheckAllButtons } from './check-all-buttons';
import { useTextToolsStore } from './text-tools-store';

/** The tags that the tool looks through. */
export function TextToolFieldPicker({ description }: { description: string }) {
  const text = useText();
  // May be the shared TEXT_TOOL_FIELDS itself, so changes build a new array. A newly checked tag
  // goes to the end: unchecking a in [a, b] and checking it again gives [b, a].
  const fields = useTextToolsStore((state) => state.fields);
  const { setFields } = useTextToolsStore.getState();

  return (
    <fieldset style={{ border: 0, margin: 0, padding: 0 }}>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 1 }}>
        <Typography component="legend" sx={{ flexGrow: 1, padding: 0 }}>
          {description}
        </Typography>
        <CheckAllButtons
          checked={fields.length}
          total={TEXT_TOOL_FIELDS.length}
          onCheckAll={() => setFields(TEXT_TOOL_FIELDS)}
          onUncheckAll={() => setFields([])}
        />
      </Stack>
      <Stack direction="row" sx={{ flexWrap: 'wrap' }}>
        {TEXT_TOOL_FIELDS.map((field) => (
          <FormControlLabel
            key={field}
            label={text(field)}
            control={
              <Checkbox
                checked={fields.includes(field)}
                onChange={(_event, isChecked) =>
                  setFields(isChecked ? [...fields, field] : fields.filter((other) => other !== field))
                }
              />
            }
          />
        ))}
      </Stack>
    </fieldset>
  );
}
