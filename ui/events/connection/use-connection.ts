import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { openExternalUrl } from '../../kit/open-external-url';
import { explainFailure } from '../../locales/explain-failure';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { disconnectBrivora, fetchBrivoraAuthUrl } from '../brivora-resource';
import { useBrivoraAuthStatus } from '../use-brivora';

const EVENTS = [['brivoraEvents'], ['brivoraEventDetail']];

/** The connection of the user's account, and the ways to begin and to end it. */
export function useConnection() {
  const text = useText();
  const queryClient = useQueryClient();
  const [isWaiting, setWaiting] = useState(false);
  const status = useBrivoraAuthStatus({ polling: isWaiting });
  const isConnected = status.data?.connected ?? false;
  if (isWaiting && isConnected) setWaiting(false);

  // Neither what this account had nor why it was refused is for the next one.
  const isDisconnected = status.data?.connected === false;
  useEffect(() => {
    if (isDisconnected) for (const queryKey of EVENTS) queryClient.removeQueries({ queryKey });
  }, [isDisconnected, queryClient]);

  const tell = (failure: MessageKey, error: unknown) =>
    showNotice(`${text(failure)}: ${explainFailure(error as Error, text)}`, 'error');

  const disconnect = async () => {
    try {
      await disconnectBrivora();
    } finally {
      await status.refetch();
    }
  };
  return {
    status,
    isConnected,
    isWaiting,
    /** The user signs in there, and nobody tells us when they have. */
    async openBrowser() {
      setWaiting(true);
      try {
        openExternalUrl((await fetchBrivoraAuthUrl()).url);
      } catch (error) {
        setWaiting(false);
        tell('events.connect.no-browser', error);
      }
    },
    async copyLink() {
      try {
        await navigator.clipboard.writeText((await fetchBrivoraAuthUrl()).url);
        setWaiting(true);
        showNotice(text('events.connect.copied'), 'success');
      } catch (error) {
        console.error('Failed to copy auth URL:', error);
        showNotice(text('events.connect.not-copied'), 'error');
      }
    },
    signOut: () => disconnect().catch((error) => tell('events.not-signed-out', error)),
    /** The service takes the account no longer, so that only the user can connect it again. */
    giveUp: () => disconnect().catch((error) => console.error('Failed to disconnect:', error)),
  };
}
