import { useInfiniteQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import { isRefusal } from '../../../common/failures';
import { useAfterPause } from '../../kit/use-after-pause';
import type { MessageKey } from '../../locales/locale';
import { useText, type Wording } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { CloudError } from '../../services/api';
import { type PlaylistAddress, playlistAddress } from '../detail/playlist-address';
import type { StreamingSource } from '../sources';
import { usePlaylistStore } from '../store/playlist-store';
import { isShareLink, type LinkProblem, linkBeginnings, readShareLink, type ShareLink } from './share-links';
import { streamingResource } from './streaming-resources';

const TYPING_PAUSE_MS = 500;
const NOTHING: PlaylistAddress = { sourceType: '', resourceType: '', playlistId: '' };

/** Follows what the user enters as a link, asks the cloud for the first songs, and opens their page. */
export function useLinkImport(source: StreamingSource) {
  const text = useText();
  const navigate = useNavigate();
  const client = useQueryClient();
  const [entry, setEntry] = useState('');
  const [typed, setTyped] = useState<ShareLink>();
  const [address, setAddress] = useState<PlaylistAddress>();
  const { data, error, isFetching, refetch } = useInfiniteQuery({
    ...streamingResource(address ?? NOTHING),
    enabled: address !== undefined,
  });

  const ask = (link: ShareLink) => {
    analytics.logImportUrlPaste(source.shortName);
    const asked = { sourceType: source.id, ...link };
    setTyped(undefined);
    setAddress(asked);
    // Whoever imports it again wants it as it is now.
    void client.resetQueries({ queryKey: streamingResource(asked).queryKey, exact: true });
  };

  const change = (next: string) => {
    const reading = readShareLink(next, source);
    setEntry(next);
    setAddress(undefined);
    setTyped(isShareLink(reading) ? reading : undefined);
  };
  /** For what comes as a whole: pasted, dropped or chosen. */
  const take = (words: string) => {
    // The field has one line. It would join the link with what an app wrote below it.
    const next = words.trim().replace(/\s+/g, ' ');
    change(next);
    const reading = readShareLink(next, source);
    if (isShareLink(reading)) ask(reading);
  };

  useAfterPause([typed], TYPING_PAUSE_MS, () => {
    if (typed) ask(typed);
  });

  const open = useEffectEvent(() => {
    if (!address) return;
    // As the open one, it would go on without the songs that the user has removed from it.
    usePlaylistStore.getState().clearPlaylist();
    void navigate(playlistAddress(address));
  });
  useEffect(() => {
    if (data) open();
  }, [data]);

  const problem = describeProblem(entry, source);
  const isUnreadable = error !== null && isRefusal(error, 'cloud-unreadable');
  // Whatever else went wrong, such as too many requests, is none of the link's faults.
  const isUnknown = error instanceof CloudError && error.status < 500 && error.status !== 429;
  const describeUnknown = ({ resourceType }: PlaylistAddress) =>
    text('streaming.not-found', { kind: text(`streaming.kind.${resourceType}` as MessageKey) });
  return {
    entry,
    isLoading: isFetching,
    isUnreadable,
    /** What is wrong with the link. */
    problem: problem ? text(...problem) : isUnknown && address && describeUnknown(address),
    failure: isUnreadable || isUnknown || isFetching ? null : error,
    retry: refetch,
    change,
    take,
  };
}

function describeProblem(entry: string, source: StreamingSource): Wording | undefined {
  const isBeginning = linkBeginnings(source).some(({ start, kind }) => `${start}${kind}/`.includes(entry.trim()));
  const reading = readShareLink(entry, source);
  return isBeginning || isShareLink(reading) ? undefined : problemText(reading, source.name);
}

function problemText(problem: LinkProblem, service: string): Wording {
  if (problem === 'short') return ['streaming.short-link', { service }];
  if (problem === 'elsewhere') return ['streaming.leads-elsewhere', { service }];
  return problem ? ['streaming.other-service', { service: problem.otherService }] : ['streaming.no-link', { service }];
}
