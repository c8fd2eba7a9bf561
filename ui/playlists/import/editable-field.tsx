import { useEffect, useEffectEvent, useState } from 'react';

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
  const tell = useEffectEvent(() => {
    if (typed !== value) onEdit(typed);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each key
  useEffect(() => {
    const timer = setTimeout(() => tell(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [typed]);
  // Rows that scroll out of sight are taken away.
  useEffect(() => () => tell(), []);

  return (
    <input
      type="text"
      className="cell-field"
      value={typed}
      placeholder={placeholder}
      aria-label={label}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => typed !== value && onEdit(typed)}
    />
  );
}
