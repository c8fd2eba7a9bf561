/*
 * Turns page, limit and total into a row range and a pager, which is left out when one page holds
 * everything.
 */
import Pagination from '@mui/material/Pagination';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { DeletedFilesPage } from '../../../common/library';
import { useText } from '../../locales/use-text';

interface PageSwitchProps extends Omit<DeletedFilesPage, 'items'> {
  onChange: (page: number) => void;
}

/** Tells which rows of how many are shown, and leads to the others. */
export function PageSwitch({ page, limit, total, onChange }: PageSwitchProps) {
  const text = useText();
  // Rounds up for a part-filled last page: 45 rows at 20 make 3 pages, and page 3 shows rows 41 to
  // 45, since Math.min cuts 60 down to the total.
  const pages = Math.ceil(total / limit);
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 2, marginInlineStart: 'auto' }}>
      <Typography color="text.secondary" sx={{ fontVariantNumeric: 'tabular-nums' }}>
        {text('deleted-tracks.shown', {
          first: Math.min((page - 1) * limit + 1, total),
          last: Math.min(page * limit, total),
          total,
        })}
      </Typography>
      {pages > 1 && <Pagination page={page} count={pages} onChange={(_event, next) => onChange(next)} />}
    </Stack>
  );
}
