import Facebook from '@mui/icons-material/Facebook';
import GraphicEq from '@mui/icons-material/GraphicEq';
import Instagram from '@mui/icons-material/Instagram';
import LanguageOutlined from '@mui/icons-material/LanguageOutlined';
import LinkedIn from '@mui/icons-material/LinkedIn';
import X from '@mui/icons-material/X';
import YouTube from '@mui/icons-material/YouTube';

/** The places on the web where DJs are found. Those without an icon of their own are places for music. */
export const SOCIAL_PLATFORMS = [
  { platform: 'soundcloud', hosts: ['soundcloud.com'], icon: GraphicEq },
  { platform: 'mixcloud', hosts: ['mixcloud.com'], icon: GraphicEq },
  { platform: 'spotify', hosts: ['spotify.com'], icon: GraphicEq },
  { platform: 'bandcamp', hosts: ['bandcamp.com'], icon: GraphicEq },
  { platform: 'beatport', hosts: ['beatport.com'], icon: GraphicEq },
  { platform: 'instagram', hosts: ['instagram.com'], icon: Instagram },
  { platform: 'facebook', hosts: ['facebook.com', 'fb.com'], icon: Facebook },
  { platform: 'youtube', hosts: ['youtube.com', 'youtu.be'], icon: YouTube },
  { platform: 'twitter', hosts: ['x.com', 'twitter.com'], icon: X },
  { platform: 'tiktok', hosts: ['tiktok.com'], icon: GraphicEq },
  { platform: 'twitch', hosts: ['twitch.tv'], icon: GraphicEq },
  { platform: 'linkedin', hosts: ['linkedin.com'], icon: LinkedIn },
];

export const OTHER_PLATFORM = { platform: 'other', hosts: [], icon: LanguageOutlined };

/** The network that an address belongs to, also when it is typed without "https://". */
export function platformOf(address: string): string {
  const host = /^(?:https?:\/\/)?([^/?#]+)/i.exec(address.trim())?.[1]?.toLowerCase() ?? '';
  const found = SOCIAL_PLATFORMS.find(({ hosts }) => hosts.some((each) => host === each || host.endsWith(`.${each}`)));
  return (found ?? OTHER_PLATFORM).platform;
}
