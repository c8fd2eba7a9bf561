import { buildSetting } from '../config/build-settings';

/** Where users of the service see their events with a browser. A build without it shows no links there. */
const SITE = buildSetting('BRIVORA_URL')?.replace(/\/$/, '');

export const brivoraPage = (...steps: string[]): string | undefined =>
  SITE && [SITE, 'events', ...steps.map(encodeURIComponent)].join('/');
