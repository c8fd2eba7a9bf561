import Button from '@mui/material/Button';
import { useText } from '../../locales/use-text';

/** The way out in the notice of a failure. */
export function TryAgain({ onClick, label }: { onClick: () => unknown; label?: string }) {
  const text = useText();
  return (
    <Button size="small" color="inherit" onClick={() => void onClick()}>
      {label ?? text('retry')}
    </Button>
  );
}
