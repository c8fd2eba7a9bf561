/*
 * Switches automatic applying of one field on and off. Switching off takes effect at once, while
 * switching on first opens a dialog, and only its confirmation stores the field and calls
 * onSwitchedOn. The position of the switch comes from the stored list alone, so it still shows off
 * while the dialog is open and after it was cancelled.
 */
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { useText } from '../../locales/use-text';
import { useAutoApplySettingsStore } from '../auto-apply-settings';
import type { SuggestedField } from '../suggested-field';

interface AutoApplySwitchProps {
  field: SuggestedField;
  disabled: boolean;
  /** So many tracks are written at once when it is switched on. */
  checkedCount: number;
  /**
   * Called on confirming alone, and not when the switch goes off. This component writes no tracks
   * itself.
   */
  onSwitchedOn: () => void;
}

/** Has future suggestions of this field written without review. */
export function AutoApplySwitch({ field, disabled, checkedCount, onSwitchedOn }: AutoApplySwitchProps) {
  const text = useText();
  const { autoApplyFields, enableAutoApply, disableAutoApply } = useAutoApplySettingsStore();
  // Whether the dialog is open. It holds a wish and not the setting, so closing the dialog has
  // nothing to undo.
  const [isAsking, setAsking] = useState(false);
  const isOn = autoApplyFields.includes(field);
  return (
    <>
      <FormControlLabel
        control={<Switch size="small" />}
        label={text('auto-apply.switch', { field })}
        checked={isOn}
        disabled={disabled}
        onChange={() => (isOn ? disableAutoApply(field) : setAsking(true))}
        slotProps={{ typography: { variant: 'body2', noWrap: true } }}
        sx={{ gap: 1, marginInline: 0 }}
      />
      <ConfirmDialog
        open={isAsking}
        title={text('auto-apply.title', { field })}
        content={
          <>
            <Typography>{text('auto-apply.explanation', { field })}</Typography>
            <ul style={{ marginBlock: 12, paddingInlineStart: 20 }}>
              {checkedCount > 0 && <li>{text('auto-apply.now', { count: checkedCount })}</li>}
              <li>{text('auto-apply.files')}</li>
            </ul>
            <Typography color="warning">{text('auto-apply.warning')}</Typography>
          </>
        }
        confirmLabel={text('auto-apply.enable')}
        // Nothing is deleted, so nothing tells of a deletion.
        onAnalyticsOpened={() => undefined}
        onClose={() => setAsking(false)}
        onConfirm={() => {
          // The field is stored before onSwitchedOn runs, so a callback that reads the settings
          // already finds it enabled.
          setAsking(false);
          enableAutoApply(field);
          onSwitchedOn();
        }}
      />
    </>
  );
}
