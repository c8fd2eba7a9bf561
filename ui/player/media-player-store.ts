import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { withDefaults } from '../config/with-defaults';

type MediaKind = 'audio' | 'video';

/** What a screen asks the player to play. */
export interface PlayerTrack {
  /** Two entries of one id are the same track. Library tracks have the id of the library, as text. */
  id: string;
  title: string;
  artist: string;
  /** Seconds, as far as the screen knows; 0 when it does not. */
  duration: number;
  /** A `harbenlow://` address, an address on the web or an object URL. */
  url: string;
  bpm?: number;
  /** As the tag spells it. */
  key?: string;
  /** The player owns the object URL and gives it back when the entry is replaced. */
  isBlobUrl?: boolean;
  /** Only entries of the library have cue points, loops and track actions. */
  dbTrackId?: number;
  filePath?: string;
  mediaKind?: MediaKind;
}

/** What the player gives the menu of its track, which the library brings. */
export interface PlayerTrackMenuProps {
  trackId: number;
  anchorEl: HTMLElement | null;
  onClose: () => void;
}

type LoadingTrack = Pick<PlayerTrack, 'id' | 'title' | 'artist'>;

interface MediaPlayerState {
  currentTrack: PlayerTrack | undefined;
  isPlaying: boolean;
  /** Seconds, published a few times a second; the exact position is what `getPlayheadMs` tells. */
  currentTime: number;
  duration: number;
  isVisible: boolean;
  videoWindowOpen: boolean;
  volume: number;
  isMuted: boolean;
  zoomLevel: number;
  loadingTrack: LoadingTrack | undefined;
  loadingProgress: number;

  /** Plays a track, or pauses and resumes the one that is in the player. */
  playTrack(track: PlayerTrack): void;
  setCurrentTrack(track: PlayerTrack | undefined): void;
  setLoadingTrack(track: LoadingTrack | undefined): void;
  setLoadingProgress(progress: number): void;
  play(): void;
  pause(): void;
  togglePlayPause(): void;
  setCurrentTime(seconds: number): void;
  setDuration(seconds: number): void;
  show(): void;
  /** Puts the player away, and with it the sound. */
  hide(): void;
  setVolume(volume: number): void;
  toggleMute(): void;
  seekTo(seconds: number): void;
  zoomIn(): void;
  zoomOut(): void;
  resetZoom(): void;
  setVideoWindowOpen(open: boolean): void;
  cleanup(): void;
}

/** How much of a track the zoomed waveform leaves out. */
const ZOOM_FACTORS = [1, 32, 64];
const MAX_ZOOM_LEVEL = ZOOM_FACTORS.length - 1;
const PLAYHEAD_PUBLISH_STEP_SEC = 0.25;
const VIDEO_FILE_PATTERN = /\.(mp4|m4v|mov|webm)($|[?#])/i;

/** What the store and the view that plays the media tell each other at once, without drawing anything anew. */
export const liveMedia: { waveformSeekHandler?: (seconds: number) => void; livePlayheadSec?: number } = {};

export const useMediaPlayerStore = create<MediaPlayerState>()(
  persist(
    (set, get) => {
      const releaseCurrent = () => {
        const { currentTrack } = get();
        if (currentTrack?.isBlobUrl && currentTrack.url.startsWith('blob:')) URL.revokeObjectURL(currentTrack.url);
        liveMedia.livePlayheadSec = undefined;
      };
      return {
        currentTrack: undefined,
        isPlaying: false,
        currentTime: 0,
        duration: 0,
        isVisible: false,
        videoWindowOpen: true,
        volume: 1,
        isMuted: false,
        zoomLevel: 0,
        loadingTrack: undefined,
        loadingProgress: 0,

        playTrack(track) {
          if (get().currentTrack?.id === track.id) {
            console.log('🔊 [STORE] playTrack: toggling play/pause');
            set(({ isPlaying }) => ({ isPlaying: !isPlaying }));
            return;
          }
          console.log('🔊 [STORE] playTrack: setting currentTrack URL:', track.url.slice(0, 120));
          releaseCurrent();
          const currentTrack = { ...track, mediaKind: track.mediaKind ?? detectMediaKind(track.url, track.filePath) };
          set({
            currentTrack,
            loadingTrack: currentTrack,
            isVisible: true,
            videoWindowOpen: true,
            currentTime: 0,
            duration: 0,
            isPlaying: true,
          });
        },
        setCurrentTrack(currentTrack) {
          releaseCurrent();
          set({ currentTrack, isVisible: currentTrack !== undefined, currentTime: 0 });
        },
        setLoadingTrack: (loadingTrack) => set({ loadingTrack }),
        setLoadingProgress: (loadingProgress) => set({ loadingProgress }),
        play: () => set({ isPlaying: true }),
        pause: () => set({ isPlaying: false }),
        togglePlayPause: () => set(({ isPlaying }) => ({ isPlaying: !isPlaying })),
        setCurrentTime: (currentTime) => set({ currentTime }),
        setDuration: (duration) => set({ duration }),
        show: () => set({ isVisible: true }),
        hide: () => set({ isVisible: false, isPlaying: false, loadingTrack: undefined }),
        setVolume: (volume) => set({ volume: Math.min(Math.max(volume, 0), 1) }),
        toggleMute: () => set(({ isMuted }) => ({ isMuted: !isMuted })),
        seekTo: (currentTime) => set({ currentTime }),
        zoomIn: () => set(({ zoomLevel }) => ({ zoomLevel: Math.min(zoomLevel + 1, MAX_ZOOM_LEVEL) })),
        zoomOut: () => set(({ zoomLevel }) => ({ zoomLevel: Math.max(zoomLevel - 1, 0) })),
        resetZoom: () => set({ zoomLevel: 0 }),
        setVideoWindowOpen: (videoWindowOpen) => set({ videoWindowOpen }),
        cleanup() {
          releaseCurrent();
          set({
            currentTrack: undefined,
            isVisible: false,
            isPlaying: false,
            currentTime: 0,
            duration: 0,
            loadingTrack: undefined,
            loadingProgress: 0,
          });
        },
      };
    },
    {
      name: 'media-player-storage',
      partialize: ({ volume, isMuted }) => ({ volume, isMuted }),
      merge: (stored, current) => withDefaults(current, stored),
    },
  ),
);

export function detectMediaKind(url: string, filePath = ''): MediaKind {
  return [filePath, url].some((text) => VIDEO_FILE_PATTERN.test(text)) ? 'video' : 'audio';
}

/** Screens that follow the playhead are drawn anew a few times a second, not at every report of the media. */
export function hasPlayheadMoved(from: number, to: number, step = PLAYHEAD_PUBLISH_STEP_SEC): boolean {
  return Math.abs(from - to) >= step;
}

export function seekPlayer(seconds: number): void {
  liveMedia.waveformSeekHandler?.(seconds);
  useMediaPlayerStore.getState().seekTo(seconds);
}

/** Where the media is right now, in whole milliseconds. */
export function getPlayheadMs(): number {
  const { currentTime, duration } = useMediaPlayerStore.getState();
  const playhead = Math.max(0, Math.round((liveMedia.livePlayheadSec ?? currentTime) * 1000));
  return duration > 0 ? Math.min(playhead, Math.round(duration * 1000)) : playhead;
}
