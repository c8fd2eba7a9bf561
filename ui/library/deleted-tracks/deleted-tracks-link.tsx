/*
 * A button-shaped link whose label carries the count of deleted files.
 */
import Button from '@mui/material/Button';
import { useIntl } from 'react-intl';
import { Link } from 'react-router';
import { useText } from '../../locales/use-text';
import { useDeletedFilesCount } from './use-deleted-files';

/** Leads to the deleted tracks, and tells how many there are. */
export function DeletedTracksLink() {
  const text = useText();
  const { formatNumber } = useIntl();
  // Counts as 0 as long as there is no data, so the brackets are left out instead of showing a
  // number that is not known.
  const { data: count = 0 } = useDeletedFilesCount();
  return (
    <Button variant="outlined" component={Link} to="/music/deleted-files">
      {text('deleted-tracks')}
      {count > 0 && ` (${formatNumber(count)})`}
    </Button>
  );
}
