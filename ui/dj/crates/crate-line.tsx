import FolderRounded from '@mui/icons-material/FolderRounded';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { CrateEntry } from './crate-tree';

interface CrateLineProps {
  crate: CrateEntry;
  /** Of the crates at the top. */
  indent: number;
}

/** One crate of a tree. Those that only hold such crates step back. */
export function CrateLine({ crate: { name, depth, isActualCrate }, indent }: CrateLineProps) {
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 0.75,
        paddingBlock: 0.25,
        paddingInlineStart: indent + depth * 2,
      }}
    >
      <FolderRounded sx={{ fontSize: 16, color: isActualCrate ? 'text.secondary' : 'text.disabled' }} />
      <Typography variant="body2" color={isActualCrate ? undefined : 'textDisabled'} noWrap>
        {name}
      </Typography>
    </Box>
  );
}
