/*
 * Shows a popover in which a cue point gets another name and colour. Both are drafts in the
 * component's own state, which typing and the colour picker change. Saving, by the button or
 * through saveOnEnter in the name field, hands the drafts to onSave; cancelling and closing call
 * onClose and pass nothing on. Opened by itself, the editor leaves the focus where it is instead
 * of asking for it in the name field.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import type { CuePointView } from '../../../common/dj';
import { useText } from '../../locales/use-text';
import { formatCueTime } from '../geometry/format-cue-time';
import { CueColorPicker } from './cue-color-picker';
import { EditorActions, EditorTitle, saveOnEnter } from './editor-parts';
import { asCueColor, DEFAULT_CUE_COLOR } from './marker-colors';
import { type MarkerAnchor, MarkerPopover } from './marker-popover';

interface CuePointEditorProps {
  cuePoint: CuePointView;
  anchor: MarkerAnchor;
  /** It has opened by itself. */
  isUnasked?: boolean;
  disabledColors: string[];
  /**
   * Gets both values, also when only one was changed. The editor does not call onClose after it,
   * so closing is up to the handler.
   */
  onSave: (updates: { name: string; color: string }) => void;
  onDelete: () => void;
  onClose: () => void;
}

/** Names and colours a cue point. Left by a click elsewhere, it changes nothing. */
export function CuePointEditor(props: CuePointEditorProps) {
  const { cuePoint, anchor, isUnasked, disabledColors, onSave, onDelete, onClose } = props;
  const text = useText();
  // The cue point is read only on mount: to edit another one, the component must be mounted anew,
  // for example with a key, or the old drafts stay.
  const [name, setName] = useState(cuePoint.name ?? '');
  const [color, setColor] = useState(asCueColor(cuePoint.color ?? DEFAULT_CUE_COLOR));
  // Trimmed only here, so that a space can be typed before the next word. A name of nothing but
  // spaces is saved as an empty string.
  const save = () => onSave({ name: name.trim(), color });
  // Hundredths that are not over yet do not count here.
  const time = formatCueTime(Math.floor(cuePoint.positionMs / 10) * 10);

  return (
    <MarkerPopover label={text('cue.edit-title')} anchor={anchor} isUnasked={isUnasked} onClose={onClose}>
      <EditorTitle closeLabel={text('close')} onClose={onClose}>
        {text('cue.edit-title')}
      </EditorTitle>
      <Typography variant="caption" component="p" sx={{ color: 'text.secondary', marginBottom: 1.5 }}>
        {text('cue.position', { time, slot: cuePoint.index + 1 })}
      </Typography>
      <TextField
        autoFocus={!isUnasked}
        fullWidth
        size="small"
        label={text('marker.name')}
        placeholder={text('cue.name-example')}
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={saveOnEnter(save)}
      />
      <Typography variant="caption" component="p" sx={{ marginBlock: 1, color: 'text.secondary' }}>
        {text('cue.color')}
      </Typography>
      <CueColorPicker selectedColor={color} disabledColors={disabledColors} onColorChange={setColor} />
      <EditorActions onDelete={onDelete}>
        <Button size="small" color="secondary" onClick={onClose}>
          {text('cancel')}
        </Button>
        <Button size="small" variant="contained" onClick={save}>
          {text('save')}
        </Button>
      </EditorActions>
    </MarkerPopover>
  );
}
