import type { MessageKey } from '../locales/locale';

interface PoolDescription {
  /** Each line is one of them. */
  genreTags: MessageKey;
  summary: MessageKey;
  /** What its downloads are. */
  fileType: 'MP3' | 'MP4';
  /** Where on its site a new member begins. */
  signupPath: string;
}

/** The pools that are recommended to new users, by slug. */
export const POOL_DIRECTORY: Readonly<Record<string, PoolDescription>> = {
  djcity: {
    genreTags: 'pools.tags.djcity',
    summary: 'pools.about.djcity',
    fileType: 'MP3',
    signupPath: '/',
  },
  'direct-music-service': {
    genreTags: 'pools.tags.direct-music-service',
    summary: 'pools.about.direct-music-service',
    fileType: 'MP3',
    signupPath: '/signup',
  },
  xtendamix: {
    genreTags: 'pools.tags.xtendamix',
    summary: 'pools.about.xtendamix',
    fileType: 'MP4',
    signupPath: '/join',
  },
  'caribbean-music-pool': {
    genreTags: 'pools.tags.caribbean-music-pool',
    summary: 'pools.about.caribbean-music-pool',
    fileType: 'MP3',
    signupPath: '/join',
  },
  'heavy-hits': {
    genreTags: 'pools.tags.heavy-hits',
    summary: 'pools.about.heavy-hits',
    fileType: 'MP3',
    signupPath: '/members/signup',
  },
  zipdj: {
    genreTags: 'pools.tags.zipdj',
    summary: 'pools.about.zipdj',
    fileType: 'MP3',
    signupPath: '/signup',
  },
};

export const poolFileType = (slug: string) => POOL_DIRECTORY[slug]?.fileType;
