/*
 * Draws one pool as a card with its tags, state, last sign-in, download folder and buttons. The
 * pool comes from the parent, the account from the store, and the describing texts from
 * POOL_DIRECTORY. Signing in runs through the login that the cards share, while signing out goes
 * straight to the store. Which of the two is offered depends on whether the account has a
 * lastLoginAt.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import { showAnswer, showNotice } from '../../kit/notice';
import { openExternalUrl } from '../../kit/open-external-url';
import { useText, type Wording } from '../../locales/use-text';
import { authoring } from '../authoring-slot';
import { explainPoolFailure } from '../explain-pool-failure';
import { POOL_DIRECTORY } from '../pool-directory';
import { usePoolState } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import { DownloadFolder } from './download-folder';
import { PoolLogo } from './pool-logo';
import type { PoolLogin } from './use-pool-login';

interface PoolCardProps {
  pool: PoolSummary;
  /**
   * The same object for every card, so a card has to compare addingSlug and openSlug with its own
   * slug.
   */
  login: PoolLogin;
}

export function PoolCard({ pool, login }: PoolCardProps) {
  const { slug, displayName: name } = pool;
  const text = useText();
  // Undefined if the user has no account at this pool, and then the card shows neither an age nor
  // a folder. An account without lastLoginAt keeps its folder but is offered the sign-in.
  const account = useDjPoolStore(({ subscriptions }) => subscriptions.find((other) => other.slug === slug));
  const { genreTags, summary } = POOL_DIRECTORY[slug] ?? {};
  // The tags are one text with a tag on each line. Splitting an empty text would give one empty
  // string, and so an empty chip, hence the separate case.
  const tags = genreTags ? text(genreTags).split('\n') : [];
  return (
    <Box
      component="section"
      aria-label={name}
      data-testid={`pool-card-${slug}`}
      sx={{
        display: 'flex',
        flexDirection: 'column',
        gap: 1.5,
        minWidth: 0,
        padding: 2,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
      }}
    >
      <Stack direction="row" spacing={1.5} sx={{ alignItems: 'center' }}>
        <PoolLogo name={name} size={56} />
        <Typography variant="h5" component="h3" noWrap sx={{ flexGrow: 1 }}>
          {name}
        </Typography>
        <PoolStateChip slug={slug} />
      </Stack>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.5 }}>
        {tags.map((tag) => (
          <Chip key={tag} size="small" label={tag} />
        ))}
      </Box>
      {summary && (
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {text(summary)}
        </Typography>
      )}
      <Box sx={{ flexGrow: 1 }} />
      {account?.lastLoginAt && (
        <Typography variant="caption">
          {text('pools.last-sign-in', { age: text(...signInAge(account.lastLoginAt)) })}
        </Typography>
      )}
      {account && <DownloadFolder slug={slug} name={name} />}
      {/* On one line with those of the other cards. */}
      <PoolActions pool={pool} login={login} isSignedIn={Boolean(account?.lastLoginAt)} />
    </Box>
  );
}

/**
 * Only two states get a chip. For the others the comparison yields false, which React renders as
 * nothing.
 */
function PoolStateChip({ slug }: { slug: string }) {
  const text = useText();
  const state = usePoolState(slug);
  if (state === 'asks-for-person') return <Chip size="small" color="warning" label={text('pools.asks-for-person')} />;
  return state === 'searching' && <Chip size="small" variant="outlined" color="info" label={text('pools.searching')} />;
}

function PoolActions({ pool, login, isSignedIn }: PoolCardProps & { isSignedIn: boolean }) {
  const { slug, displayName: name, recipe } = pool;
  const text = useText();
  const signOut = useDjPoolStore((store) => store.signOut);
  const isAdding = login.addingSlug === slug;
  // The sign-in button spins both while the pool is being added and while its site is open. The
  // sign-out button is disabled only during the first.
  const isBusy = isAdding || login.openSlug === slug;
  const signupPath = POOL_DIRECTORY[slug]?.signupPath;

  // Takes the button itself, because React clears currentTarget after the click handler, long
  // before the sign-in ends. The focus returns to it only if the body has it, that is, if the user
  // has not moved on to something else.
  const signIn = async (button: HTMLElement) => {
    await login.open(slug);
    // While it was busy, it could not take the focus back from the panel beside the site.
    if (document.activeElement === document.body) button.focus();
  };
  const leave = async () => {
    try {
      // Awaited, so that the answer below is shown only after the store has signed out. If it
      // fails, the notice carries the reason instead.
      await signOut(slug);
      showAnswer(text('pools.signed-out', { name }));
    } catch (error) {
      showNotice(text('pools.sign-out-failed', { name, message: explainPoolFailure(error as Error, text) }), 'error');
    }
  };
  // The address for a new account is signupPath resolved against the homepage, so a path that
  // starts with a slash replaces the homepage's own path. Both links need homepageUrl, as URL
  // throws on a relative path without a base. The buttons from authoring appear only if that slot
  // is filled.
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
      {isSignedIn ? (
        <Button
          size="small"
          variant="outlined"
          disabled={isAdding}
          aria-label={text('pools.sign-out-of', { name })}
          onClick={() => void leave()}
        >
          {text('pools.sign-out')}
        </Button>
      ) : (
        <Button
          size="small"
          variant="contained"
          loading={isBusy}
          aria-label={text('pools.sign-in-to', { name })}
          onClick={({ currentTarget }) => void signIn(currentTarget)}
        >
          {text('pools.sign-in')}
        </Button>
      )}
      {!isSignedIn && signupPath && recipe.homepageUrl && (
        <Button
          size="small"
          aria-label={text('pools.create-account-at', { name })}
          onClick={() => openExternalUrl(new URL(signupPath, recipe.homepageUrl).href)}
        >
          {text('pools.create-account')}
        </Button>
      )}
      {recipe.homepageUrl && (
        <Button
          size="small"
          aria-label={text('pools.open-website-of', { name })}
          onClick={() => openExternalUrl(recipe.homepageUrl)}
        >
          {text('pools.open-website')}
        </Button>
      )}
      {authoring.PoolActions && <authoring.PoolActions pool={pool} />}
    </Box>
  );
}

/**
 * 24 × 60 × 60 × 1000 milliseconds.
 */
const DAY_MS = 86_400_000;

/**
 * Gives the message key and its values, which the caller spreads into text. It counts spans of 24
 * hours, not dates on the calendar: after 20 hours it says today even if midnight has passed,
 * after 47 hours yesterday, and after 60 hours 2.5 is rounded down to 2 days.
 */
function signInAge(lastLoginAt: string): Wording {
  const days = (Date.now() - Date.parse(lastLoginAt)) / DAY_MS;
  // Date.parse gives NaN for a text it cannot read. Both comparisons below would be false for it,
  // and the card would show NaN as the number of days.
  if (Number.isNaN(days)) return ['unknown'];
  // A sign-in that lies ahead of this computer's clock gives a negative number and counts as today
  // too.
  if (days < 1) return ['pools.today'];
  return days < 2 ? ['pools.yesterday'] : ['pools.days-ago', { days: Math.floor(days) }];
}
