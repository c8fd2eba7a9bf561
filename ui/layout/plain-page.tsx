import Typography from '@mui/material/Typography';
import { useText } from '../locales/use-text';
import { PageHeader } from './page-header';
import { usePageMatches } from './route-handle';

/** Stands in for a screen that this version does not have. */
export function PlainPage() {
  const text = useText();
  const hasDefaultHeader = !usePageMatches().at(-1)?.handle?.hideDefaultBreadcrumb;
  return (
    <>
      {!hasDefaultHeader && <PageHeader />}
      <Typography>{text('plain-page')}</Typography>
    </>
  );
}
