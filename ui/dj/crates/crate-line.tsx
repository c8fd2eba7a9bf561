import FolderRounded from '@mui/icons-material/FolderRounded';
import Box from '@mui/material/Box';
import type { Theme } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import type { CrateEntry } from './crate-tree';

interface CrateLineProps {
  crate: CrateEntry;
  /** How far crates at the top are indented; each level below adds to it. */
  indent: number;
}

/** One crate of a tree. Those that only hold such crates step back. */
export function CrateLine({ crate: { name, depth, isActualCrate }, indent }: CrateLineProps) {
  return (
    <Box
      sx={(theme) => ({
        display: 'flex',
        alignItems: 'center',
        gap: 0.75,
        paddingBlock: 0.25,
        paddingInlineStart: indent + depth * 2,
        background: guideLines(theme, indent, depth),
      })}
    >
      <FolderRounded sx={{ fontSize: 16, color: isActualCrate ? 'text.secondary' : 'text.disabled' }} />
      <Typography variant="body2" color={isActualCrate ? undefined : 'textDisabled'} noWrap>
        {name}
      </Typography>
    </Box>
  );
}

/** One down from each crate above, and from the last of them a short one to the crate itself. */
function guideLines({ palette, spacing }: Theme, indent: number, depth: number): string | undefined {
  if (depth === 0) return undefined;
  const color = `linear-gradient(${palette.divider}, ${palette.divider})`;
  const below = (level: number) => spacing(indent + level * 2 + 1);
  const levels = Array.from({ length: depth }, (_, level) => `${color} ${below(level)} 0 / 1px 100% no-repeat`);
  return [`${color} ${below(depth - 1)} 50% / 7px 1px no-repeat`, ...levels].join();
}
