/*
 * Shows one curated playlist, found by the id in the route, as an open playlist with genre chips
 * that narrow its songs. `PlaylistPage` loads the record, converts it to the app's general
 * playlist form and hands that to `useOpenPlaylist`. Once both forms are there, `OpenPlaylist`
 * draws the screen, taking the headings and chips from the curated record and the songs from the
 * general one. Until then a progress card or a failure with a retry is shown.
 */
import OpenInNewRounded from '@mui/icons-material/OpenInNewRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useParams } from 'react-router';
import { ReadFailure } from '../../kit/answers/read-failure';
import { ChoiceChip } from '../../kit/fields/choice-chip';
import { isWebAddress, openExternalUrl } from '../../kit/open-external-url';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { useTrackLinks } from '../links/use-track-links';
import type { UniversalPlaylist } from '../playlist';
import { PlaylistProgressCard } from '../screen/playlist-progress-card';
import { PlaylistScreen, useOpenPlaylist } from '../screen/playlist-screen';
import { type CuratedPlaylist, providerName } from './curated-playlist';
import { FavoriteButton } from './favorite-button';
import { curatedPlaylistToUniversal } from './to-playlist';
import { curatedPlaylistQuery, useFavoritePlaylistIds, useToggleFavoritePlaylist } from './use-curated-playlists';

export default function CuratedPlaylistDetailPage() {
  const { playlistId = '' } = useParams();
  // The key makes React build the page anew for another id, so genres chosen in one playlist do
  // not carry over to the next.
  return <PlaylistPage key={playlistId} id={playlistId} />;
}

function PlaylistPage({ id }: { id: string }) {
  const text = useText();
  const { data: curated, error, refetch } = useQuery(curatedPlaylistQuery(id));
  // Converted again only when the record changes. The metadata and the genre map thus stay the
  // same objects between renders, which `shownIds` further down relies on to avoid being rebuilt.
  const opened = useMemo(() => curated && curatedPlaylistToUniversal(curated), [curated]);
  // Called with `undefined` until the record has arrived, since hooks must run on every render.
  const playlist = useOpenPlaylist(opened?.playlist);
  useTrackLinks(playlist?.id);

  // Stands before the check for an error, so a playlist already loaded stays on screen when a
  // later refetch fails.
  if (curated && opened && playlist) return <OpenPlaylist {...opened} curated={curated} playlist={playlist} />;
  return (
    <>
      <PageHeader />
      {error ? (
        <ReadFailure message={text('curated.playlist-failed')} error={error} onRetry={refetch} />
      ) : (
        <PlaylistProgressCard variant="inline" isAutoLoading />
      )}
    </>
  );
}

/**
 * Takes over what the conversion yields apart from its `playlist`, because the one shown is what
 * `useOpenPlaylist` returned.
 */
interface OpenPlaylistProps extends Omit<ReturnType<typeof curatedPlaylistToUniversal>, 'playlist'> {
  curated: CuratedPlaylist;
  playlist: UniversalPlaylist;
}

function OpenPlaylist({ curated, playlist, trackMetadata, genres }: OpenPlaylistProps) {
  const { id, title, description, provider, externalUrl, trackCount, bpmRange, genreCounts } = curated;
  const text = useText();
  const { data: favoriteIds } = useFavoritePlaylistIds();
  const { mutate: toggleFavorite } = useToggleFavoritePlaylist();
  // Counts as not a favorite until the list of favorites has loaded.
  const isFavorite = favoriteIds?.includes(id) ?? false;

  const [chosen, setChosen] = useState<string[]>([]);
  // `undefined` means that no genre is chosen, which differs from an empty set, where no song
  // matches. With 'House' chosen and a map of a to 'House' and b to 'Techno', the set holds just
  // a. Choosing several genres keeps songs of any of them.
  const shownIds = useMemo(() => {
    const isChosen = (trackId: string) => chosen.includes(genres.get(trackId) ?? '');
    return chosen.length > 0 ? new Set([...genres.keys()].filter(isChosen)) : undefined;
  }, [chosen, genres]);
  // Counts within the playlist's own songs, so an id in the genre map that the playlist lacks adds
  // nothing. It is 0 while no genre is chosen, but the text that shows it is then left out.
  const shownCount = playlist.tracks.filter((track) => shownIds?.has(track.id)).length;

  // Beatsource's lists have no page that everybody can open.
  const address = provider !== 'beatsource' && externalUrl && isWebAddress(externalUrl) ? externalUrl : undefined;
  // Stays `undefined` without a usable address, and the provider chip is then a plain label.
  // Otherwise the chip gets this function for both the click and the icon at its end, which is
  // passed as a delete icon but opens the page as well.
  const open = address ? () => void openExternalUrl(address) : undefined;

  // The screen's title is the section's name and its own description is null, because the
  // playlist's title and description are drawn as children below.
  return (
    <PlaylistScreen
      playlist={playlist}
      title={text('curated-playlists')}
      description={null}
      provider={provider}
      tableProvider={provider}
      trackMetadata={trackMetadata}
      shownIds={shownIds}
      chip={{
        label: providerName(provider),
        ...(open && {
          title: text('curated.open-on', { provider: providerName(provider) }),
          onClick: open,
          onDelete: open,
          deleteIcon: <OpenInNewRounded />,
        }),
      }}
      additionalChips={[
        ...(trackCount ? [{ label: text('curated.tracks', { count: trackCount }) }] : []),
        ...(bpmRange ? [{ label: text('curated.bpm-range', bpmRange) }] : []),
      ]}
      firstActions={
        <FavoriteButton
          title={title}
          isFavorite={isFavorite}
          onClick={() => toggleFavorite({ playlistId: id, isFavorite })}
        />
      }
      tools={
        <>
          {genreCounts && genreCounts.length > 0 && <span aria-hidden>•</span>}
          {genreCounts?.map(({ name, count }) => {
            // A click on a chip that is on takes its genre out of `chosen`; on any other it adds
            // it. Both make a new array, without which `shownIds` would not be computed again.
            const isOn = chosen.includes(name);
            return (
              <ChoiceChip
                key={name}
                label={text('curated.genre', { genre: name, count })}
                isOn={isOn}
                onClick={() => setChosen(isOn ? chosen.filter((genre) => genre !== name) : [...chosen, name])}
              />
            );
          })}
          {chosen.length > 0 && (
            <>
              <Button size="small" onClick={() => setChosen([])}>
                {text('curated.genres.clear', { count: chosen.length })}
              </Button>
              <Typography variant="caption" sx={{ width: '100%', color: 'text.secondary' }}>
                {text('curated.showing', { count: shownCount, total: playlist.tracks.length })}
              </Typography>
            </>
          )}
        </>
      }
    >
      <Box sx={{ flexShrink: 0, marginBottom: 1.5 }}>
        <Typography variant="h4" component="h2">
          {title}
        </Typography>
        {description && (
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {description}
          </Typography>
        )}
      </Box>
    </PlaylistScreen>
  );
}
