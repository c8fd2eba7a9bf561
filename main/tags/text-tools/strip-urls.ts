/** The ends of the addresses that turn up in tags. */
const DOMAIN_ENDINGS =
  `com org net io co me info biz pro app dev xyz online site web tech store shop club live music band
  dj audio fm radio media tv video stream us uk ca au de fr es it nl be at ch se no dk fi pl cz pt ie gr hu ro bg hr sk
  si lt lv ee is lu mt cy ru jp cn kr br mx ar cl in za nz sg hk tw th ph my id vn co.uk co.nz co.za co.jp co.kr co.in
  co.id co.th com.au com.br com.mx com.ar com.co com.sg com.hk com.tw com.ph com.my org.uk org.au net.au gov.uk`
    .split(/\s+/)
    .sort((one, other) => other.length - one.length)
    .join('|')
    .replaceAll('.', '\\.');

/** "feat.DJ Snake" is no address. */
const ABBREVIATIONS = 'feat|ft|vs|mr|mrs|ms|dr|st|prod|pres|pt|vol';

const EMAIL = `(?<![\\w.+-])[\\w.+-]+@(?:[\\w-]+\\.)+(?:${DOMAIN_ENDINGS})\\b`;
const BARE_DOMAIN = `\\b(?!(?:${ABBREVIATIONS})\\.)\\w[\\w.-]*\\.(?:${DOMAIN_ENDINGS})\\b\\S*`;
const ADDRESS = new RegExp(`(?<email>${EMAIL})|https?://\\S+|www\\.\\S+|${BARE_DOMAIN}`, 'gi');
/** A name on a social network. */
const HANDLE = /(?<![\w.+-])@\w[\w.]*/g;

export function containsUrlOrEmail(text: string, areEmailsCounted = true): boolean {
  return [...text.matchAll(ADDRESS)].some(({ groups }) => areEmailsCounted || !groups?.email);
}

/** Takes web addresses out of a text, or empties one that holds any. */
export function stripUrls(text: string, mode: 'remove-url' | 'clear-tag', stripEmails = true): string {
  if (!containsUrlOrEmail(text, stripEmails)) return text;
  if (mode === 'clear-tag') return '';
  const stripped = text
    .replace(ADDRESS, (address, email?: string) => (email && !stripEmails ? address : ''))
    .replace(HANDLE, '')
    .replace(/\s{2,}/g, ' ')
    .replace(/^[/|\\\s-]+|[/|\\\s-]+$/g, '');
  return stripped.length > 1 && /[\p{L}\p{N}]/u.test(stripped) ? stripped : '';
}
