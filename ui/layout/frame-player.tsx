/*
 * Joins the side-nav store, the library and the player. The bar's left edge moves between
 * DRAWER_WIDTH and MINI_DRAWER_WIDTH as the sidebar opens and closes, and the library's track menu
 * goes to the bar as a prop.
 */
import { useEffect } from 'react';
import { DRAWER_WIDTH, MINI_DRAWER_WIDTH } from '../config/layout-sizes';
import { followMarkerCounts } from '../library/tracks/follow-marker-counts';
import { useFreshPlayerTrack } from '../library/tracks/player-track';
import { PlayerTrackMenu } from '../library/tracks/player-track-menu';
import { MediaPlayerBar } from '../player/media-player-bar';
import { VideoPreviewWindow } from '../player/video/video-preview-window';
import { useSideNav } from './side-nav';

/** The player in its place beside the sidebar, with the library's menu for its track. */
export function FramePlayer() {
  const isSidebarOpen = useSideNav(({ isOpen }) => isOpen);
  // Runs once per mount; what followMarkerCounts returns goes to React as the effect's clean-up.
  useEffect(() => followMarkerCounts(), []);
  useFreshPlayerTrack();
  return (
    <>
      <MediaPlayerBar leftEdge={isSidebarOpen ? DRAWER_WIDTH : MINI_DRAWER_WIDTH} TrackMenu={PlayerTrackMenu} />
      <VideoPreviewWindow />
    </>
  );
}
