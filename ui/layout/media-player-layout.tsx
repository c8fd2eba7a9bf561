/*
 * Works out the player bar's height and publishes it twice: through context for components, and as
 * --media-player-height on the root element for style rules. Without a provider the context gives
 * 0.
 */
import type { Theme } from '@mui/material/styles';
import useMediaQuery from '@mui/material/useMediaQuery';
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';

const MediaPlayerLayoutContext = createContext({ mediaPlayerHeight: 0 });

interface MediaPlayerLayoutProviderProps {
  isPlayerVisible: boolean;
  children: ReactNode;
}

/** Tells page layouts how much the player bar takes of the window's height. */
export function MediaPlayerLayoutProvider({ isPlayerVisible, children }: MediaPlayerLayoutProviderProps) {
  const isWide = useMediaQuery((theme: Theme) => theme.breakpoints.up('xl'));
  const isMedium = useMediaQuery((theme: Theme) => theme.breakpoints.up('md'));
  // The widest case is tested first, since a window that matches 'xl' also matches 'md'.
  const shownHeight = isWide ? 90 : isMedium ? 80 : 70;
  const mediaPlayerHeight = isPlayerVisible ? shownHeight : 0;

  useEffect(() => {
    const { style } = document.documentElement;
    style.setProperty('--media-player-height', `${mediaPlayerHeight}px`);
    // Gives the room back when the provider goes away.
    return () => style.setProperty('--media-player-height', '0px');
  }, [mediaPlayerHeight]);

  // Keeps the same object until the height changes, so that consumers do not render again for
  // nothing.
  const layout = useMemo(() => ({ mediaPlayerHeight }), [mediaPlayerHeight]);
  return <MediaPlayerLayoutContext value={layout}>{children}</MediaPlayerLayoutContext>;
}

export function useMediaPlayerLayout() {
  return useContext(MediaPlayerLayoutContext);
}
