import { type LoaderFunctionArgs, useLoaderData } from 'react-router';
import type { RouteHandle } from '../../kit/page/route-handle';
import { type PlaylistAddress, readPlaylistAddress } from './playlist-address';
import { SOURCE_PAGES } from './source-pages';

type PlaylistRouteData = RouteHandle & PlaylistAddress;

/** Runs before the page is drawn, so that a playlist that is not there ends on the error page. */
export async function playlistLoader({ params }: Pick<LoaderFunctionArgs, 'params'>): Promise<PlaylistRouteData> {
  const address = readPlaylistAddress(params.playlist);
  const title = await sourcePageOf(address).load(address);
  return { ...address, title, hideDefaultBreadcrumb: true };
}

/** Every playlist that the user imports, wherever it comes from. */
export default function PlaylistDetailPage() {
  const address = useLoaderData<PlaylistRouteData>();
  const { Page } = sourcePageOf(address);
  return <Page key={address.playlistId} address={address} />;
}

function sourcePageOf({ sourceType }: PlaylistAddress) {
  const page = SOURCE_PAGES[sourceType];
  if (!page) throw new Error(`Unsupported source type: ${sourceType}`);
  return page;
}
