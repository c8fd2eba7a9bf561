import { useEffect, useEffectEvent, useState } from 'react';
import { useAfterPause } from '../../kit/use-after-pause';

interface EditableFieldProps {
  value: string;
  label: string;
  placeholder: string;
  onEdit: (value: string) => void;
}

const PAUSE_MS = 300;

/** A text in a table that can be typed over. What was typed is told after a pause, and at once when the field is left. */
export function EditableField({ value, label, placeholder, onEdit }: EditableFieldProps) {
  const [typed, setTyped] = useState(value);
  useEffect(() => setTyped(value), [value]);
  const tell = () => {
    if (typed !== value) onEdit(typed);
  };
  useAfterPause([typed], PAUSE_MS, tell);
  // Rows that scroll out of sight are taken away.
  const tellAtLast = useEffectEvent(tell);
  useEffect(() => () => tellAtLast(), []);

  return (
    <input
      type="text"
      className="cell-field"
      value={typed}
      placeholder={placeholder}
      aria-label={label}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={tell}
    />
  );
}
