/*
 * Shows the event list to a connected account and the connect panel to any other, with a
 * placeholder until the status is known. One useConnection call holds the state for all of it, and
 * its ways to sign in, sign out and give up go down as callbacks. The list reports a lost
 * connection through giveUp, which disconnects and reads the status again, and that brings the
 * connect panel back.
 */
import Button from '@mui/material/Button';
import { useIsFetching, useQueryClient } from '@tanstack/react-query';
import { Placeholder } from '../../kit/answers/placeholder';
import { ReadFailure } from '../../kit/answers/read-failure';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { BrivoraEventsList } from '../list/brivora-events-list';
import { NeedsEventsService } from '../needs-events-service';
import { BrivoraAccountChip } from './account-chip';
import { BrivoraConnectPanel } from './connect-panel';
import { useConnection } from './use-connection';

/** The events that the user plays at, once their account of the service is connected. */
export default function BrivoraEventsPage() {
  return (
    <NeedsEventsService>
      <Events />
    </NeedsEventsService>
  );
}

/**
 * A first status read that fails is neither pending nor connected, so the failure and the connect
 * panel stand together. When a later read fails, the earlier answer is kept and the list stays
 * below the failure.
 */
function Events() {
  const text = useText();
  const connection = useConnection();
  const { status, isConnected } = connection;
  return (
    <>
      <PageHeader description={text('events.description')}>
        {isConnected && (
          <>
            <RefreshButton onRefresh={status.refetch} />
            <BrivoraAccountChip onDisconnect={() => void connection.signOut()} />
          </>
        )}
      </PageHeader>
      {status.error && (
        <ReadFailure message={text('events.status-failed')} error={status.error} onRetry={status.refetch} />
      )}
      {status.isPending && <Placeholder height={360} />}
      {isConnected && <BrivoraEventsList onConnectionLost={connection.giveUp} />}
      {!status.isPending && !isConnected && (
        <BrivoraConnectPanel
          isWaiting={connection.isWaiting}
          onOpenBrowser={() => void connection.openBrowser()}
          onCopyLink={connection.copyLink}
          onConnected={() => void status.refetch()}
        />
      )}
    </>
  );
}

function RefreshButton({ onRefresh }: { onRefresh: () => unknown }) {
  const text = useText();
  const queryClient = useQueryClient();
  // Counts the running reads of every query whose key begins with brivoraEvents, so the button
  // also spins for reads that it did not start.
  const isRefreshing = useIsFetching({ queryKey: ['brivoraEvents'] }) > 0;
  const refresh = () => {
    void queryClient.invalidateQueries({ queryKey: ['brivoraEvents'] });
    onRefresh();
  };
  return (
    <Button variant="outlined" loading={isRefreshing} loadingPosition="start" onClick={refresh}>
      {text(isRefreshing ? 'events.refreshing' : 'events.refresh')}
    </Button>
  );
}
