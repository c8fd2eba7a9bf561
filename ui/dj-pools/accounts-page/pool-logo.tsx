import Box from '@mui/material/Box';

interface PoolLogoProps {
  name: string;
  size: number;
}

/** The initials of a pool: its logo belongs to its makers. */
export function PoolLogo({ name, size }: PoolLogoProps) {
  return (
    <Box
      aria-hidden
      sx={{
        display: 'grid',
        placeItems: 'center',
        flex: 'none',
        width: size,
        height: size,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1.5,
        backgroundColor: 'background.default',
        color: 'text.secondary',
        fontSize: size * 0.32,
        fontWeight: 700,
      }}
    >
      {initialsOf(name)}
    </Box>
  );
}

/** "Caribbean Music Pool" gives "CMP", and "ZIPDJ" "ZI". */
function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const letters = words.length > 1 ? words.slice(0, 3).map((word) => [...word][0]) : [...(words[0] ?? '')].slice(0, 2);
  return letters.join('').toUpperCase();
}
