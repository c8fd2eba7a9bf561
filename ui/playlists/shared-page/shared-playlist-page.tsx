/*
 * Fetches a shared playlist by the two slugs in the address, turns the record into the app's own
 * playlist form and opens it in the playlist store. What gets drawn is the store's playlist, while
 * the fetched record still supplies owner, visibility and source for the chips. Until both are
 * there, a progress card or a failure takes the page. A build without the hosted cloud never gets
 * as far as the query and shows a message instead.
 */
import type { ChipProps } from '@mui/material/Chip';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useParams } from 'react-router';
import { useAuthStore } from '../../accounts/auth-store';
import { hasHostedCloud } from '../../config/build-settings';
import { ListMessage } from '../../kit/answers/list-message';
import { ReadFailure } from '../../kit/answers/read-failure';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { CloudError } from '../../services/api';
import { ImportsWithoutCloud } from '../imports-without-cloud';
import type { UniversalPlaylist } from '../playlist';
import { PlaylistProgressCard } from '../screen/playlist-progress-card';
import { PlaylistScreen, useOpenPlaylist } from '../screen/playlist-screen';
import { findSource } from '../sources';
import { fetchSharedPlaylist, type UserPlaylist } from '../user-playlists';
import { sharedPlaylistToUniversal } from './to-playlist';

/** This shop's own lists are shared under its name. */
const BEATSOURCE = 'beatsource';

/**
 * Text keys for the visibilities known here. A word that is not among them is shown as it came.
 */
const VISIBILITY = { public: 'shared.public', private: 'shared.private' } as const;

/** A playlist that its owner has made public, wherever its link was clicked. */
export default function SharedPlaylistPage() {
  const { userSlug = '', playlistSlug = '' } = useParams();
  // The key makes React start afresh when the address changes to another playlist, so no component
  // state passes from one to the next.
  if (hasHostedCloud) return <SharedPlaylist key={`${userSlug}/${playlistSlug}`} {...{ userSlug, playlistSlug }} />;
  return (
    <>
      <PageHeader />
      <ImportsWithoutCloud needs="shared.needs-cloud" />
    </>
  );
}

function SharedPlaylist({ userSlug, playlistSlug }: { userSlug: string; playlistSlug: string }) {
  const text = useText();
  const { data, error, refetch } = useQuery({
    queryKey: ['shared-playlist', userSlug, playlistSlug],
    queryFn: () => fetchSharedPlaylist(userSlug, playlistSlug),
    refetchOnWindowFocus: false,
  });
  // The memo keeps the same object for the same data. useOpenPlaylist runs its effect for each new
  // object, so converting at every render would create the playlist in the store again and again.
  const source = useMemo(() => data && sharedPlaylistToUniversal(data), [data]);
  const playlist = useOpenPlaylist(source);
  // A 404 means that there is no such playlist: it gets its own message, and no error details are
  // passed on.
  const isUnknown = error instanceof CloudError && error.status === 404;

  // Data comes first, so a later failed refetch does not take away a playlist that is already
  // shown. The playlist may lag behind the data, because an effect puts it into the store after
  // rendering.
  if (data && playlist) return <OpenPlaylist record={data} playlist={playlist} userSlug={userSlug} />;
  return (
    <>
      <PageHeader />
      {error ? (
        <ReadFailure
          message={text(isUnknown ? 'shared.not-found' : 'shared.failed')}
          error={isUnknown ? undefined : error}
          onRetry={refetch}
        />
      ) : (
        <PlaylistProgressCard variant="inline" isAutoLoading />
      )}
    </>
  );
}

interface OpenPlaylistProps {
  record: UserPlaylist;
  playlist: UniversalPlaylist;
  userSlug: string;
}

function OpenPlaylist({ record, playlist, userSlug }: OpenPlaylistProps) {
  const { ownerId, visibility, sourceType } = record;
  const text = useText();
  const userId = useAuthStore(({ user }) => user?.id);
  // The first check matters for signed-out visitors: two undefined ids would otherwise be equal
  // and make the playlist theirs.
  const isOwn = userId !== undefined && userId === ownerId;
  // The shop's chip goes before ownership, so even the owner of such a list sees the shop's name.
  const chip: ChipProps =
    userSlug === BEATSOURCE
      ? { label: 'Beatsource', color: 'primary' }
      : isOwn
        ? { label: text('shared.yours'), color: 'success' }
        : { label: text('shared.chip') };
  // The provider is that of the known source, or else the record's own word for it. No shareAs is
  // passed, so the screen has neither its edit nor its share button here.
  return (
    <PlaylistScreen
      playlist={playlist}
      provider={findSource(sourceType ?? '')?.provider ?? sourceType ?? ''}
      chip={chip}
      emptyContent={<ListMessage>{text('shared.empty')}</ListMessage>}
    >
      <Stack direction="row" sx={{ flexShrink: 0, gap: 1, marginBottom: 1.5 }}>
        <Chip size="small" label={text('curated.tracks', { count: playlist.tracks.length })} />
        {visibility && userSlug !== BEATSOURCE && (
          <Chip
            size="small"
            color={visibility === 'public' ? 'primary' : 'default'}
            label={visibility in VISIBILITY ? text(VISIBILITY[visibility as keyof typeof VISIBILITY]) : visibility}
          />
        )}
        {sourceType && <Chip size="small" label={text('shared.source', { source: sourceType })} />}
      </Stack>
    </PlaylistScreen>
  );
}
