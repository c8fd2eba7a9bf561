import Typography from '@mui/material/Typography';
import { useText } from '../../locales/use-text';
import { PageHeader } from './page-header';
import { pageTrail } from './page-trail';
import { usePageMatches } from './route-handle';

/** Stands in for a screen that this version does not have. Without a title of its own it goes by the page above. */
export function PlainPage() {
  const text = useText();
  const matches = usePageMatches();
  const { titleKey, hideDefaultBreadcrumb } = pageTrail(matches).page;
  const isHeaderShown = titleKey && !hideDefaultBreadcrumb;
  const title = matches.findLast(({ handle }) => handle?.titleKey)?.handle?.titleKey;
  return (
    <>
      {!isHeaderShown && <PageHeader title={title && text(title)} />}
      <Typography>{text('plain-page')}</Typography>
    </>
  );
}
