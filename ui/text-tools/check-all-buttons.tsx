/*
 * Two buttons that check or uncheck everything in a list the caller owns. They hold no selection
 * themselves and compare only the counts, so each is disabled when it would change nothing; with a
 * total of 0 both are.
 */
import Button from '@mui/material/Button';
import { useText } from '../locales/use-text';

interface CheckAllButtonsProps {
  checked: number;
  total: number;
  onCheckAll: () => void;
  onUncheckAll: () => void;
}

export function CheckAllButtons({ checked, total, onCheckAll, onUncheckAll }: CheckAllButtonsProps) {
  const text = useText();
  return (
    <>
      <Button size="small" disabled={checked === total} onClick={onCheckAll}>
        {text('text-tools.check-all')}
      </Button>
      <Button size="small" disabled={checked === 0} onClick={onUncheckAll}>
        {text('text-tools.uncheck-all')}
      </Button>
    </>
  );
}
