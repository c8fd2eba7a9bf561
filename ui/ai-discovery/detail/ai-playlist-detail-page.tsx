/*
 * Shows one set of the service as a playlist, under the id in the route. `SetPage` reads the set
 * and chooses between failure, emptiness, waiting and the open set. `OpenSet` then puts the
 * playlist screen together with the brief, the box for refining and the deletion. Source and
 * playlist are kept apart: the screen shows the playlist, while the button that restores removed
 * tracks needs the source.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { useText } from '../../locales/use-text';
import { RestoreRemovedButton } from '../../playlists/lasting/restore-removed-button';
import { useLastingPlaylist } from '../../playlists/lasting/use-lasting-playlist';
import type { UniversalPlaylist } from '../../playlists/playlist';
import { PlaylistScreen } from '../../playlists/screen/playlist-screen';
import { usePlaylistStore } from '../../playlists/store/playlist-store';
import { DeleteSetDialog } from '../delete-set-dialog';
import type { PlaylistBrief } from '../discovery-records';
import { forgetSet } from '../stored-sets';
import { AIEmptySetView } from './ai-empty-set-view';
import { BriefSummaryBar } from './brief-summary-bar';
import { useRefining } from './use-refining';
import { useSet } from './use-set';

export default function AIPlaylistDetailPage() {
  const { playlistId = '' } = useParams();
  // The key mounts the page anew for another id, so an open delete dialog or a refinement under
  // way does not carry over from one set to the next.
  return <SetPage key={playlistId} id={playlistId} />;
}

function SetPage({ id }: { id: string }) {
  const text = useText();
  const { source, brief, isReading, error, refetch } = useSet(id);
  const playlist = useLastingPlaylist(source);
  // Checked before emptiness, so that a failed read offers a retry and is not presented as an
  // empty set. It also wins when a source is at hand.
  if (error) {
    return (
      <AIEmptySetView message={text('ai.set.failed')}>
        <Button variant="outlined" onClick={() => void refetch()}>
          {text('retry')}
        </Button>
      </AIEmptySetView>
    );
  }
  // Only a finished read without a source means that there is nothing. If the source is there and
  // the playlist not yet, the spinner below stays.
  if (!isReading && !source) return <AIEmptySetView />;
  return playlist && source ? (
    <OpenSet source={source} playlist={playlist} brief={brief} />
  ) : (
    <CircularProgress sx={{ flexShrink: 0, margin: 'auto' }} />
  );
}

interface OpenSetProps {
  /** As the service gave it. */
  source: UniversalPlaylist;
  /**
   * What `useLastingPlaylist` makes of the source; its name and its number of tracks are the ones
   * shown.
   */
  playlist: UniversalPlaylist;
  /**
   * Without a brief the summary bar is left out, and with it the box for refining.
   */
  brief: PlaylistBrief | null | undefined;
}

function OpenSet({ source, playlist, brief }: OpenSetProps) {
  const text = useText();
  const navigate = useNavigate();
  const { isRefining, refine } = useRefining(playlist.id);
  // Not set back after a deletion: the dialog stays until `leave` has navigated away and the page
  // is unmounted.
  const [isDeleting, setDeleting] = useState(false);

  const leave = async () => {
    await navigate('/ai-agents');
    // Only now: this page would read it again.
    forgetSet(playlist.id);
    // Read from the store at this moment, since the navigation was awaited. A store that no longer
    // finds the set is not cleared.
    if (usePlaylistStore.getState().getOrFindPlaylist(playlist.id)) usePlaylistStore.getState().clearPlaylist();
  };

  return (
    <>
      <PlaylistScreen
        playlist={playlist}
        provider="ai"
        shareAs="universal"
        breadcrumbs={[
          { titleKey: 'ai-agent', path: '/ai-agents' },
          { title: playlist.name, path: `/ai-agents/${playlist.id}` },
        ]}
        lastActions={
          <Tooltip title={text('ai.delete-set')}>
            <IconButton aria-label={text('ai.delete-set')} onClick={() => setDeleting(true)}>
              <DeleteOutlined />
            </IconButton>
          </Tooltip>
        }
        tools={<RestoreRemovedButton source={source} />}
      >
        {brief && (
          <BriefSummaryBar
            playlistId={playlist.id}
            brief={brief}
            trackCount={playlist.tracks.length}
            isRefining={isRefining}
            onRefine={refine}
          />
        )}
      </PlaylistScreen>
      {isDeleting && (
        <DeleteSetDialog
          id={playlist.id}
          name={playlist.name}
          title="ai.delete.playlist-title"
          onClose={() => setDeleting(false)}
          onDeleted={() => void leave()}
        />
      )}
    </>
  );
}
