import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';

/** Turns upwards while what it stands beside is open. */
export function ExpandIcon({ isOpen }: { isOpen: boolean }) {
  return <ExpandMoreRounded sx={{ transition: 'rotate 0.2s', rotate: isOpen ? '180deg' : undefined }} />;
}
