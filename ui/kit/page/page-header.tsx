/*
 * Draws the head of a page from what the matched routes and the screen tell of it. The matches go
 * through pageTrail, which yields the page's own data, the crumbs and whether the page is nested;
 * props from the screen go before these. PageHeader settles the title and the back button, and
 * hands the crumbs to Trail, which puts Home in front of them. Without a title from either source
 * nothing is drawn, not even the trail.
 */
import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import HomeOutlined from '@mui/icons-material/HomeOutlined';
import Box from '@mui/material/Box';
import Breadcrumbs from '@mui/material/Breadcrumbs';
import Chip, { type ChipProps } from '@mui/material/Chip';
import IconButton from '@mui/material/IconButton';
import MuiLink from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { memo, type ReactNode } from 'react';
import { Link } from 'react-router';
import { useText } from '../../locales/use-text';
import { useNavigationHistory } from './navigation-history';
import { type PageTrail, pageTrail } from './page-trail';
import { type Crumb, usePageMatches } from './route-handle';

interface PageHeaderProps {
  /**
   * Goes before the route's title. Null falls back to the route just as undefined does, but an
   * empty string counts as given and draws an empty heading.
   */
  title?: ReactNode;
  /**
   * Replaces the whole trail after Home, and its last entry becomes the current page. An empty
   * list counts too and leaves Home alone.
   */
  breadcrumbs?: Crumb[];
  /**
   * Home counts as one of them. Missing or 0 becomes 8, so Home and seven crumbs stand in full,
   * and an eighth crumb makes Breadcrumbs fold the middle.
   */
  maxItems?: number;
  description?: ReactNode;
  /**
   * Spread over the defaults, so its own size or aria-label wins. Its sx is spread into the
   * header's styles and therefore has to be a plain object.
   */
  chip?: ChipProps;
  /**
   * Their labels, turned into strings, are the React keys, so they have to differ from one
   * another.
   */
  additionalChips?: ChipProps[];
  /** Small controls right after the title and its chips. */
  titleActions?: ReactNode;
  /** The page's actions, at the right end of the title row. */
  children?: ReactNode;
}

/** The head of every page: the trail that leads to it, its title and its actions. */
export const PageHeader = memo(function PageHeader({
  title,
  breadcrumbs,
  maxItems,
  description,
  chip,
  additionalChips = [],
  titleActions,
  children,
}: PageHeaderProps) {
  const text = useText();
  const history = useNavigationHistory();
  const { page, crumbs, isNested } = pageTrail(usePageMatches(), breadcrumbs);
  // The order is the screen's title, the translated titleKey, then the plain title. Loader data
  // replaces the route's handle as a whole: with the handle { titleKey: 'playlists' } and the
  // loader data { title: 'Friday' }, page has no titleKey and "Friday" is shown.
  const shownTitle = title ?? (page.titleKey ? text(page.titleKey) : page.title);
  // Stands after the hooks, which have to run in the same order on every render.
  if (shownTitle === undefined) return null;

  // A page right below the root is nested already, since root and page make two levels. The flag
  // also decides on the negative margin that goes with the button.
  const hasBackButton = isNested && history.canGoBack();
  return (
    <Stack role="navigation" aria-label={text('page-navigation')} sx={{ flexShrink: 0, marginBottom: 2 }}>
      <Trail crumbs={crumbs} maxItems={maxItems || 8} />
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2, flexWrap: 'wrap' }}>
        <Box sx={{ flexGrow: 1, minWidth: 0, alignSelf: 'flex-start' }}>
          {/* As tall as the back button, so that no title stands higher than another. */}
          <Stack
            direction="row"
            sx={{ alignItems: 'center', gap: 1, minHeight: 36, ...(hasBackButton && { marginLeft: '-0.5rem' }) }}
          >
            {hasBackButton && (
              <Tooltip title={text('go-back')}>
                <IconButton aria-label={text('go-back-to-previous-page')} onClick={history.goBack}>
                  <ArrowBackRounded fontSize="inherit" />
                </IconButton>
              </Tooltip>
            )}
            <Typography id="page-title" component="h1" variant="h3" noWrap sx={{ fontWeight: 'bold' }}>
              {shownTitle}
            </Typography>
            {chip && (
              <Chip
                size="small"
                aria-label={text('page-status', { label: String(chip.label) })}
                {...chip}
                sx={{ cursor: chip.onClick ? 'pointer' : undefined, ...chip.sx }}
              />
            )}
            {additionalChips.map((other) => (
              <Chip key={String(other.label)} size="small" {...other} />
            ))}
            {titleActions}
          </Stack>
          {description && (
            <Typography variant="body2" component="div" sx={{ color: 'text.secondary' }}>
              {description}
            </Typography>
          )}
        </Box>
        <Stack
          direction="row"
          sx={{
            alignItems: 'center',
            gap: 1,
            // Where a description would keep them apart from the controls of the window's header.
            marginTop: { lg: description ? 0 : '10px' },
            '& .MuiButton-root': { whiteSpace: 'nowrap' },
          }}
        >
          {children}
        </Stack>
      </Stack>
    </Stack>
  );
});

/** As tall as the controls of the window's header, which stand at the right end of this line. */
function Trail({ crumbs, maxItems }: { crumbs: PageTrail['crumbs']; maxItems: number }) {
  const text = useText();
  // A titleKey wins over a title, as in the heading.
  const label = ({ titleKey, title }: Crumb) => (titleKey ? text(titleKey) : title);

  // Each crumb's path is its React key, so the paths of one trail must differ, also that of the
  // current page, which is no link.
  return (
    <Breadcrumbs
      aria-label="breadcrumb"
      separator="›"
      maxItems={maxItems}
      sx={{
        display: 'flex',
        alignItems: 'center',
        minHeight: { xs: 24, lg: 36 },
        '&, & .MuiTypography-root': { fontSize: '0.75rem', color: 'text.secondary' },
        // A playlist can have a title of many lines. It stands in full below.
        '& [aria-current]': { maxWidth: '40ch', overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
      }}
    >
      <Tooltip title={text('home')}>
        <MuiLink
          component={Link}
          to="/home"
          underline="none"
          aria-label={text('go-to-home-page')}
          sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}
        >
          <HomeOutlined sx={{ fontSize: '0.875rem' }} />
          {text('home')}
        </MuiLink>
      </Tooltip>
      {crumbs.map((crumb) =>
        crumb.isCurrent ? (
          <Typography key={crumb.path} aria-current="page" sx={{ textDecoration: 'underline', textUnderlineOffset: 3 }}>
            {label(crumb)}
          </Typography>
        ) : (
          <MuiLink key={crumb.path} component={Link} to={crumb.path} underline="none">
            {label(crumb)}
          </MuiLink>
        ),
      )}
    </Breadcrumbs>
  );
}
