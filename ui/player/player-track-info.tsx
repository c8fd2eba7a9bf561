/*
 * Shows the title, artist, tempo and key of what is in the player, and opens the menu of a library
 * track. Title and artist can come from a track that is still loading, while tempo, key and menu
 * wait for the current one. A single piece of state, the anchor element, drives the menu: a
 * right-click or the button sets it, and closing clears it.
 */
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ComponentType, useState } from 'react';
import { keyTextColor } from '../kit/values/key-text-color';
import { useText } from '../locales/use-text';
import { type PlayerTrackMenuProps, useMediaPlayerStore } from './media-player-store';

/** What is in the player. A track of the library also has its menu here. */
export function PlayerTrackInfo({ TrackMenu }: { TrackMenu: ComponentType<PlayerTrackMenuProps> }) {
  const text = useText();
  const currentTrack = useMediaPlayerStore((state) => state.currentTrack);
  // The current track wins even while another one loads; the loading one is shown when there is no
  // current one.
  const shown = useMediaPlayerStore((state) => state.currentTrack ?? state.loadingTrack);
  // Null means closed. The state also feeds aria-expanded, by which the style keeps the button
  // visible while its menu is open and the pointer is elsewhere.
  const [menuAnchor, setMenuAnchor] = useState<HTMLElement | null>(null);
  // A tempo of 0 counts as none. The row tests it with a ternary, since && would draw the 0
  // itself. Any other tempo is rounded, so 127.6 reads as 128.
  const { bpm, key, dbTrackId } = currentTrack ?? {};
  // With nothing in the player this stays undefined and the line is blank. The || also replaces an
  // empty title, which ?? would let through.
  const title = shown && (shown.title || text('unknown-title'));
  const artist = shown && (shown.artist || text('unknown-artist'));

  return (
    <Box
      onContextMenu={(event) => {
        // Without a library id the browser keeps its own context menu. The test is for undefined,
        // so an id of 0 would still count as one.
        if (dbTrackId === undefined) return;
        event.preventDefault();
        // currentTarget is the whole box, whichever child was hit, so a right-click anchors the
        // menu to the box and a click on the button to the button.
        setMenuAnchor(event.currentTarget);
      }}
      sx={{
        display: 'flex',
        alignItems: 'center',
        flex: { xs: '0 1 20%', lg: '0 1 18%', xl: '0 1 15%' },
        minWidth: 180,
        maxWidth: { xs: 320, lg: 280, xl: 250 },
        position: 'relative',
        '& .MuiTypography-root': { lineHeight: 1.35 },
        '& .actions': { position: 'absolute', insetInlineEnd: 0, opacity: 0, backgroundColor: 'background.paper' },
        '&:hover .actions, & .actions:focus-visible, & .actions[aria-expanded=true]': { opacity: 1 },
      }}
    >
      <Box sx={{ flexGrow: 1, minWidth: 0 }}>
        <Typography
          title={title}
          sx={{
            display: '-webkit-box',
            WebkitBoxOrient: 'vertical',
            WebkitLineClamp: 2,
            overflow: 'hidden',
            fontSize: '0.8125rem',
            fontWeight: 600,
          }}
        >
          {title}
        </Typography>
        <Typography noWrap variant="body2" title={artist} sx={{ color: 'text.secondary' }}>
          {artist}
        </Typography>
        <Stack direction="row" spacing={1} sx={{ color: 'text.secondary' }}>
          {bpm ? <Typography variant="caption">{Math.round(bpm)} BPM</Typography> : null}
          {key && (
            <Typography variant="caption" sx={{ fontWeight: 600, color: keyTextColor(key) }}>
              {key}
            </Typography>
          )}
        </Stack>
      </Box>
      {dbTrackId !== undefined && (
        <Tooltip title={text('track-actions')}>
          <IconButton
            className="actions"
            size="small"
            aria-label={text('track-actions')}
            aria-expanded={menuAnchor !== null}
            onClick={(event) => setMenuAnchor(event.currentTarget)}
          >
            <MoreVertRounded fontSize="small" />
          </IconButton>
        </Tooltip>
      )}
      {dbTrackId !== undefined && (
        <TrackMenu trackId={dbTrackId} anchorEl={menuAnchor} onClose={() => setMenuAnchor(null)} />
      )}
    </Box>
  );
}
