import type { MessageKey } from '../locales/locale';

interface PoolDescription {
  genreTags: string[];
  summary: MessageKey;
  /** What its downloads are. */
  fileType: 'MP3' | 'MP4';
  /** Where on its site a new member begins. */
  signupPath: string;
}

/** The pools that are recommended to new users, by slug. */
export const POOL_DIRECTORY: Readonly<Record<string, PoolDescription>> = {
  djcity: {
    genreTags: ['Hip-Hop', 'R&B', 'Pop', 'Latin'],
    summary: 'pools.about.djcity',
    fileType: 'MP3',
    signupPath: '/',
  },
  'direct-music-service': {
    genreTags: ['Open-format', 'All genres', 'Intros & edits'],
    summary: 'pools.about.direct-music-service',
    fileType: 'MP3',
    signupPath: '/signup',
  },
  xtendamix: {
    genreTags: ['Open-format', 'Music videos', 'All eras'],
    summary: 'pools.about.xtendamix',
    fileType: 'MP4',
    signupPath: '/join',
  },
  'caribbean-music-pool': {
    genreTags: ['Soca', 'Reggae', 'Dancehall'],
    summary: 'pools.about.caribbean-music-pool',
    fileType: 'MP3',
    signupPath: '/join',
  },
  'heavy-hits': {
    genreTags: ['Hip-Hop', 'Pop', 'Dance', 'Latin', 'Reggae'],
    summary: 'pools.about.heavy-hits',
    fileType: 'MP3',
    signupPath: '/members/signup',
  },
  zipdj: {
    genreTags: ['Electronic', 'House', 'Dance', 'Open-format'],
    summary: 'pools.about.zipdj',
    fileType: 'MP3',
    signupPath: '/signup',
  },
};

export const poolFileType = (slug: string) => POOL_DIRECTORY[slug]?.fileType;
