/** Endings under which, as under "com", everybody registers names of their own. */
const TWO_PART_ENDINGS = new Set(
  `co.uk com.au co.nz co.za com.br co.jp com.mx co.in com.tr co.kr com.ar com.co com.pe com.uy com.ve com.ec com.sg com.my
  com.ph com.vn com.hk com.tw com.cn com.pk com.sa com.eg com.ng com.ua com.pl net.au org.au co.il co.id co.th co.ke`.split(
    /\s+/,
  ),
);

/** The part of a host's name that one owner registers: "pool.example" of "www.pool.example". */
export function registrableDomain(host: string): string {
  const name = host.toLowerCase().replace(/^(\[[^\]]*\]|[^:]*):\d*$/, '$1');
  if (isIpLiteral(name)) return name;
  const labels = name.split('.').filter(Boolean);
  return labels.slice(TWO_PART_ENDINGS.has(labels.slice(-2).join('.')) ? -3 : -2).join('.');
}

function isIpLiteral(host: string): boolean {
  return /^\[|:.*:|^\d{1,3}(\.\d{1,3}){3}$/.test(host);
}

/** Whether a host is this domain or lies under it. Nothing lies under an empty domain. */
export function isWithinDomain(host: string, domain: string): boolean {
  return domain !== '' && (host === domain || host.endsWith(`.${domain}`));
}

/** A pool's slug as the name of a folder. */
export function safeSlug(slug: string): string {
  return slug
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '-')
    .replace(/-{2,}/g, '-')
    .replace(/^-|-$/g, '');
}
