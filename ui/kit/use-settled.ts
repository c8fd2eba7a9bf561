import { useState } from 'react';
import { useAfterPause } from './use-after-pause';

/** What the user types, once nobody has typed for that long. Until then it is what stood there before. */
export function useSettled<Value>(value: Value, pauseMs: number): Value {
  const [settled, setSettled] = useState(value);
  useAfterPause([value], pauseMs, () => setSettled(() => value));
  return settled;
}
