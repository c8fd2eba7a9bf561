/*
 * Shows one curated playlist as a card with its cover, title, provider, favorite button and a few
 * facts. The title is a router link, and a click on a bare part of the card is passed on to that
 * link, so both ways navigate and call `onOpen`. The parent holds what is favorite or viewed, and
 * the card reports back through its callbacks.
 */
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import Box from '@mui/material/Box';
import Card from '@mui/material/Card';
import Chip from '@mui/material/Chip';
import MuiLink from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type MouseEvent, useRef, useState } from 'react';
import { Link } from 'react-router';
import { useText } from '../../locales/use-text';
import { type CuratedPlaylist, providerName } from './curated-playlist';
import { FavoriteButton } from './favorite-button';

/**
 * Further genres are left out of the card, in the order the playlist lists them.
 */
const GENRES_SHOWN = 3;

/**
 * Cuts a text after two lines. The places that use it also set the `title` attribute, where the
 * full text can still be read.
 */
const TWO_LINES = {
  display: '-webkit-box',
  WebkitBoxOrient: 'vertical',
  WebkitLineClamp: 2,
  overflow: 'hidden',
  overflowWrap: 'anywhere',
} as const;

interface CuratedPlaylistCardProps {
  playlist: CuratedPlaylist;
  isFavorite: boolean;
  /**
   * False puts the dot for a new playlist before the title.
   */
  isViewed: boolean;
  /**
   * Runs on the link's click, alongside the navigation.
   */
  onOpen: () => void;
  onToggleFavorite: () => void;
}

export function CuratedPlaylistCard(props: CuratedPlaylistCardProps) {
  const { playlist, isFavorite, isViewed, onOpen, onToggleFavorite } = props;
  const { id, title, provider, trackCount, bpmRange, genreCounts, description } = playlist;
  const text = useText();
  const link = useRef<HTMLAnchorElement>(null);
  // The title is the link, and a click beside it counts as well.
  const openByCard = ({ target }: MouseEvent) => {
    // The check keeps the favorite button from opening the playlist. It also ends the chain:
    // `click()` on the link bubbles up to the card again, this time with the link as its target,
    // and without the check that would click it over and over.
    if (!(target as Element).closest('a, button')) link.current?.click();
  };
  // `Boolean(trackCount)` matters because React would print a bare 0 as text. A count of 0 or null
  // shows no chip.
  return (
    <LiftedCard variant="outlined" onClick={openByCard}>
      <Cover playlist={playlist} />
      <Stack sx={{ gap: 1, padding: 1.5 }}>
        <Stack direction="row" sx={{ alignItems: 'flex-start', gap: 0.75 }}>
          {!isViewed && (
            <Tooltip title={text('curated.new')}>
              <NewDot role="img" aria-label={text('curated.new')} />
            </Tooltip>
          )}
          <Box sx={{ flexGrow: 1, minWidth: 0 }}>
            <MuiLink
              ref={link}
              component={Link}
              to={`/playlists/curated-playlists/${encodeURIComponent(id)}`}
              variant="subtitle1"
              color="inherit"
              underline="none"
              title={title}
              onClick={onOpen}
              sx={TWO_LINES}
            >
              {title}
            </MuiLink>
            <Typography variant="caption" sx={{ color: 'text.secondary' }}>
              {providerName(provider)}
            </Typography>
          </Box>
          <FavoriteButton
            size="small"
            title={title}
            isFavorite={isFavorite}
            onClick={onToggleFavorite}
            sx={{ margin: -0.5 }}
          />
        </Stack>
        <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5 }}>
          {Boolean(trackCount) && <Chip size="small" label={text('curated.tracks', { count: trackCount ?? 0 })} />}
          {bpmRange && <Chip size="small" label={text('curated.bpm-range', bpmRange)} />}
          {genreCounts?.slice(0, GENRES_SHOWN).map(({ name, count }) => (
            <Tooltip key={name} title={text('curated.tracks', { count })}>
              <Chip size="small" variant="outlined" label={name} />
            </Tooltip>
          ))}
        </Stack>
        {description && (
          <Typography variant="body2" title={description} sx={{ ...TWO_LINES, color: 'text.secondary' }}>
            {description}
          </Typography>
        )}
      </Stack>
    </LiftedCard>
  );
}

/**
 * Prefers the picture that came with the record over its address. The inline one needs both data
 * and type, which together make "data:image/png;base64,…"; if either is missing, `coverImageUrl`
 * is used. With no source at all, the icon stands in.
 */
function Cover({ playlist }: { playlist: CuratedPlaylist }) {
  const { coverImageData, coverImageMimeType, coverImageUrl } = playlist;
  const inline = coverImageData && coverImageMimeType && `data:${coverImageMimeType};base64,${coverImageData}`;
  const source = inline || coverImageUrl;
  // Holds the source that failed and not just a flag, so when the playlist gets another picture,
  // that one is tried.
  const [broken, setBroken] = useState<string>();
  return source && source !== broken ? (
    <Picture src={source} alt="" loading="lazy" onError={() => setBroken(source)} />
  ) : (
    <NoPicture>
      <QueueMusicRounded fontSize="inherit" />
    </NoPicture>
  );
}

const Picture = styled('img')({ display: 'block', width: '100%', aspectRatio: '1', objectFit: 'cover' });

/**
 * Square like `Picture`, so a cover that fails to load does not change the card's height.
 */
const NoPicture = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  placeItems: 'center',
  aspectRatio: '1',
  fontSize: 64,
  color: palette.text.disabled,
  backgroundColor: palette.action.hover,
}));

/**
 * `flexShrink: 0` keeps a long title from squeezing the dot.
 */
const NewDot = styled('span')(({ theme: { palette } }) => ({
  flexShrink: 0,
  width: 8,
  height: 8,
  marginTop: 7,
  borderRadius: '50%',
  backgroundColor: palette.primary.main,
}));

/**
 * Keyboard focus sits on the title link, but the outline is drawn around the whole card, so the
 * link's own outline is switched off. Removing just one of the two rules would show two outlines
 * or none.
 */
const LiftedCard = styled(Card)(({ theme: { customShadows, transitions } }) => ({
  cursor: 'pointer',
  transition: transitions.create(['translate', 'box-shadow'], { duration: transitions.duration.shortest }),
  '&:hover': { translate: '0 -2px', boxShadow: customShadows.z1 },
  '&:has(a:focus-visible)': { outline: '2px solid currentColor' },
  '& a:focus-visible': { outline: 'none' },
}));
