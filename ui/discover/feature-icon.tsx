/*
 * Turns the icon name of a catalogue entry into a component and passes the other props, such as
 * size and colour, on to it.
 */
import CloudDownloadOutlined from '@mui/icons-material/CloudDownloadOutlined';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FindReplaceRounded from '@mui/icons-material/FindReplaceRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import MusicNoteRounded from '@mui/icons-material/MusicNoteRounded';
import PlaylistPlayRounded from '@mui/icons-material/PlaylistPlayRounded';
import SupportAgentRounded from '@mui/icons-material/SupportAgentRounded';
import TextFieldsRounded from '@mui/icons-material/TextFieldsRounded';
import UploadFileOutlined from '@mui/icons-material/UploadFileOutlined';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import type { ComponentType } from 'react';
import { AiSparkleIcon } from '../kit/icons/ai-sparkle-icon';
import { AppleMusicIcon, BrivoraIcon, SpotifyIcon, TidalIcon } from '../kit/icons/brand-icons';

/**
 * The key is the entry's icon, which equals its id unless the catalogue gives another:
 * manage-folders is looked up as folders, import-spotify as spotify. As the keys are plain
 * strings, the compiler does not notice a name that is missing here.
 */
const ICONS: Record<string, ComponentType<SvgIconProps>> = {
  'dj-pools': CloudDownloadOutlined,
  'brivora-events': BrivoraIcon,
  'set-history': HistoryRounded,
  'my-music': MusicNoteRounded,
  duplicates: ContentCopyRounded,
  wishlist: FavoriteBorderRounded,
  folders: FolderOpenRounded,
  'text-tools': FindReplaceRounded,
  'curated-playlists': PlaylistPlayRounded,
  spotify: SpotifyIcon,
  'apple-music': AppleMusicIcon,
  tidal: TidalIcon,
  'import-file': UploadFileOutlined,
  'import-text': TextFieldsRounded,
  support: SupportAgentRounded,
};

/** The picture of a tool. A new one without its own gets sparkles. */
export function FeatureIcon({ icon, ...props }: SvgIconProps & { icon: string }) {
  // The type claims a component for every string, yet an unknown name yields undefined, which
  // React cannot render. ai-agent has no entry above and gets its sparkles this way.
  const Icon = ICONS[icon] ?? AiSparkleIcon;
  return <Icon {...props} />;
}
