import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { poolFileType } from '../pool-directory';

interface PreviewRequest {
  /** Names the preview in the player. */
  playerId: string;
  slug: string;
  variant: PoolSearchVariant;
  wanted: WantedTrack;
}

/** Plays a preview in the player of the window, or pauses and resumes the one that it holds. */
export async function playPreview({ playerId, slug, variant, wanted }: PreviewRequest): Promise<'expired' | undefined> {
  const player = useMediaPlayerStore.getState();
  if (player.currentTrack?.id === playerId) {
    player.togglePlayPause();
    return undefined;
  }

  const source = await findSource(slug, variant);
  if (!source) return 'expired';
  const title = variant.title || wanted.title;
  const artist = variant.artist || wanted.artist;
  player.playTrack({ id: playerId, title, artist, duration: 0, ...source });
  return undefined;
}

async function findSource(slug: string, { previewUrl, previewToken = '' }: PoolSearchVariant) {
  if (previewUrl) {
    const mediaKind = poolFileType(slug) === 'MP4' ? ('video' as const) : ('audio' as const);
    return { url: poolPreviewUrl(previewUrl), mediaKind };
  }
  const preview = await askMain('dj:pools:resolve-preview', { slug, previewToken });
  if (preview.expired) return undefined;
  const { audioUrl, mediaKind, sessionGated } = preview;
  return { url: poolPreviewUrl(audioUrl, sessionGated ? slug : undefined), mediaKind };
}

/** With a slug, the sound is fetched as the user who is signed in to that pool. */
function poolPreviewUrl(address: string, slug?: string): string {
  const visitor = slug ? `&slug=${encodeURIComponent(slug)}` : '';
  return `harbenlow://djpool-preview?u=${encodeURIComponent(address)}${visitor}`;
}
