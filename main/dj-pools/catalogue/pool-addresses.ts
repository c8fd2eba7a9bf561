/** The home pages of the record pools. A pool whose page is not known is not offered. */
const HOME_PAGES: Record<string, string> = {
  barbangerz: 'https://www.barbangerz.com/',
  'bpm-supreme': 'https://app.bpmsupreme.com/',
  'club-killers': 'https://djtools.clubkillers.com/',
  'country-dj-pool': 'https://www.countrydjpool.com/',
  'crate-gang': 'https://www.crategang.com/',
  'digital-dj-pool': 'https://digitaldjpool.com/',
  'digital-music-pool': 'https://digitalmusicpool.com/',
  'direct-music-service': 'https://www.directmusicservice.com/',
  djcity: 'https://www.djcity.com/',
  'doing-the-damage': 'https://doingthedamage.com/',
  'headliner-music-club': 'https://headlinermusicclub.com/',
  'heavy-hits': 'https://heavyhits.com/',
  idjpool: 'https://www.idjpool.com/',
  'late-night-record-pool': 'https://latenightrecordpool.com/',
  'latino-music-pool': 'https://latinomusicpool.com/',
  'live-dj-service': 'https://livedjservice.com/',
  'mp3-for-djs': 'https://www.mp3fordjs.com/',
  mymp3pool: 'https://mp3poolonline.com/',
  'radio-dj-pool': 'https://www.radiodjpool.com/',
  'urban-dj-pool': 'https://www.urbandjpool.com/',
  xmix: 'https://www.xmixdigital.com/',
  xtendamix: 'https://xtendamix.com/',
  zipdj: 'https://www.zipdj.com/',
};

/** The servers that some pools keep for previews alone. Without its server, a pool's previews cannot be played. */
const PREVIEW_SERVERS: Record<string, string> = {};

/** Other home pages to try things out with: "zipdj=https://www.pool.test:4430/ djcity=https://…". */
const { HARBENLOW_POOL_SITES: otherSites = '' } = process.env;
const others = Object.fromEntries(
  otherSites
    .split(/\s+/)
    .filter(Boolean)
    .map((entry) => [entry.slice(0, entry.indexOf('=')), entry.slice(entry.indexOf('=') + 1)]),
);

export const homePageOf = (slug: string): string | undefined => others[slug] ?? HOME_PAGES[slug];
export const previewServerOf = (slug: string): string | undefined => PREVIEW_SERVERS[slug];
