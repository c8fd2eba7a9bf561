import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';
import type { PlayerMedia } from './media/player-media';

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
  /** What is told of a track has changed, perhaps while it plays. Its media stays. */
  updateTrack(track: PlayerTrack): void;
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

/** The zoomed waveform shows the track's length divided by this. */
export const ZOOM_FACTORS = [1, 32, 64];
const MAX_ZOOM_LEVEL = ZOOM_FACTORS.length - 1;
const PLAYHEAD_PUBLISH_STEP_SEC = 0.25;
const VIDEO_FILE_PATTERN = /\.(mp4|m4v|mov|webm)($|[?#])/i;

/** The media that the player holds now. What must be exact or quick asks it directly, past the store. */
export const live: {
  media?: Pick<PlayerMedia, 'playheadSec' | 'isPlaying' | 'seek' | 'hold' | 'drag' | 'letGo' | 'loop'>;
} = {};

export const useMediaPlayerStore = create<MediaPlayerState>()(
  persist(
    (set, get) => {
      const releaseCurrent = () => {
        const { currentTrack } = get();
        if (currentTrack?.isBlobUrl && currentTrack.url.startsWith('blob:')) URL.revokeObjectURL(currentTrack.url);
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
            set(({ isPlaying, loadingTrack, currentTrack }) => ({
              isPlaying: !isPlaying,
              isVisible: true,
              // An entry that a screen only announced never loads.
              loadingTrack: loadingTrack === currentTrack ? loadingTrack : undefined,
            }));
            return;
          }
          console.log('🔊 [STORE] playTrack: setting currentTrack URL:', originOf(track.url));
          releaseCurrent();
          const currentTrack = { ...track, mediaKind: track.mediaKind ?? detectMediaKind(track.url, track.filePath) };
          set({
            currentTrack,
            loadingTrack: currentTrack,
            loadingProgress: 0,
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
        updateTrack: ({ id, title, artist, bpm, key }) =>
          set(({ currentTrack, loadingTrack }) => {
            if (currentTrack?.id !== id) return {};
            const updated = { ...currentTrack, title, artist, bpm, key };
            return { currentTrack: updated, loadingTrack: loadingTrack === currentTrack ? updated : loadingTrack };
          }),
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
      storage: browserStorage(),
      partialize: ({ volume, isMuted }) => ({ volume, isMuted }),
      merge: (stored, current) => withDefaults(current, stored),
    },
  ),
);

/** Whether two entries play from the same media, whatever is told of them. */
export function haveSameMedia(one: PlayerTrack | undefined, other: PlayerTrack | undefined): boolean {
  return one?.id === other?.id && one?.url === other?.url;
}

export function detectMediaKind(url: string, filePath = ''): MediaKind {
  return [filePath, url].some((text) => VIDEO_FILE_PATTERN.test(text)) ? 'video' : 'audio';
}

/** Screens that follow the playhead are drawn anew a few times a second, not at every report of the media. */
export function hasPlayheadMoved(from: number, to: number, step = PLAYHEAD_PUBLISH_STEP_SEC): boolean {
  return Math.abs(from - to) >= step;
}

export function seekPlayer(seconds: number): void {
  live.media?.seek(seconds);
  useMediaPlayerStore.getState().seekTo(seconds);
}

/** Where the media is right now, in whole milliseconds. */
export function getPlayheadMs(): number {
  const { currentTime, duration } = useMediaPlayerStore.getState();
  const playhead = Math.max(0, Math.round((live.media?.playheadSec ?? currentTime) * 1000));
  return duration > 0 ? Math.min(playhead, Math.round(duration * 1000)) : playhead;
}

/** The rest of an address may hold a login of a record pool. */
function originOf(url: string): string {
  if (!URL.canParse(url)) return '';
  const { protocol, host } = new URL(url);
  return `${protocol}//${host}`;
}
