/*
 * Shows the songs of a test search as a table, so that the user can judge whether the recipe reads
 * the site rightly. The variants are grouped by track first, and a group becomes one row with its
 * title, its artist and the labels of its variants. PreviewLink adds a button where a clip is
 * known.
 */
import PlayArrow from '@mui/icons-material/PlayArrow';
import IconButton from '@mui/material/IconButton';
import Table from '@mui/material/Table';
import TableBody from '@mui/material/TableBody';
import TableCell from '@mui/material/TableCell';
import TableHead from '@mui/material/TableHead';
import TableRow from '@mui/material/TableRow';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { PoolSearchVariant } from '../../../../common/dj-pool-recipes';
import { openExternalUrl } from '../../../kit/open-external-url';
import { groupVariantsByTrack } from '../../download-panel/variant-groups';
import { useAuthoringText } from '../texts/use-authoring-text';

/** The songs of the test search. */
export function PreviewTable({ songs }: { songs: PoolSearchVariant[] }) {
  // A track with the variants "Clean" and "Dirty" takes one row, captioned "Clean · Dirty". If
  // just the second has a previewUrl, the button plays that one, since the first variant with a
  // URL is taken.
  const words = useAuthoringText();
  // Long titles may break anywhere, which keeps them from widening the table. The third heading is
  // empty because its column holds just the button.
  return (
    <div data-testid="recipe-builder-preview">
      <Typography variant="subtitle2" component="h2">
        {words('build.preview')}
      </Typography>
      <Table
        size="small"
        data-testid="recipe-builder-preview-table"
        sx={{ '& .MuiTableCell-root': { paddingInline: 1, paddingBlock: 0.75 }, '& td': { overflowWrap: 'anywhere' } }}
      >
        <TableHead>
          <TableRow>
            <TableCell>{words('build.title')}</TableCell>
            <TableCell>{words('build.artist')}</TableCell>
            <TableCell />
          </TableRow>
        </TableHead>
        <TableBody>
          {groupVariantsByTrack(songs).map(({ key, title, artist, variants }) => (
            <TableRow key={key}>
              <TableCell>
                {title}
                <Typography variant="caption" component="p" sx={{ color: 'text.secondary' }}>
                  {variants.map(({ variantLabel }) => variantLabel).join(' · ')}
                </Typography>
              </TableCell>
              <TableCell>{artist}</TableCell>
              <TableCell>
                <PreviewLink url={variants.find(({ previewUrl }) => previewUrl)?.previewUrl} />
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </div>
  );
}

/**
 * Without a URL the cell stays empty, as React renders nothing for the falsy value that `&&` gives
 * back.
 */
function PreviewLink({ url }: { url: string | undefined }) {
  const words = useAuthoringText();
  return (
    url && (
      <Tooltip title={words('build.preview-clip')}>
        <IconButton size="small" aria-label={words('build.play-preview')} onClick={() => openExternalUrl(url)}>
          <PlayArrow fontSize="small" />
        </IconButton>
      </Tooltip>
    )
  );
}
